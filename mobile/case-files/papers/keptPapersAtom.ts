import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { isSaved, type Paper } from "./paper"
import { followPapers, papersOnPhone } from "./papersOnPhone"

export interface KeptPaper extends Paper {
  readonly environmentId: EnvironmentId
}

/** All that can be read without a computer, whatever else the phone has forgotten of their cases. */
export const keptPapersAtom = connectionAtomRuntime
  .atom((get) => {
    followPapers(get)
    const computers = [...get(environmentCatalog.catalogValueAtom).entries.keys()]
    return Effect.map(
      Effect.forEach(computers, (environmentId) =>
        Effect.map(papersOnPhone(environmentId), (papers) =>
          papers.filter(isSaved).map((paper): KeptPaper => ({ ...paper, environmentId }))
        )
      ),
      (papers) => papers.flat()
    )
  })
  .pipe(Atom.withLabel("mobile:kept-papers"))
