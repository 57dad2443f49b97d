import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { loadUnlistedCases, type UnlistedCase } from "../../persistence/database/unlistedCases"
import { isFolderOf } from "./caseOfPaper"
import { isSaved, type Paper } from "./paper"
import { followPapers, papersOnPhone } from "./papersOnPhone"

export interface KeptPaper extends Paper {
  readonly environmentId: EnvironmentId
  /** Set if the computer has deleted the paper's case. */
  readonly deletedCase: UnlistedCase | undefined
}

const keptOf = Effect.fnUntraced(function* (environmentId: EnvironmentId) {
  const deleted = (yield* loadUnlistedCases(environmentId)).filter(({ isDeleted }) => isDeleted)
  const papers = (yield* papersOnPhone(environmentId)).filter(isSaved)
  return papers.map((paper): KeptPaper => {
    const deletedCase = deleted.find((each) => isFolderOf(paper.folder, each))
    return { ...paper, environmentId, deletedCase }
  })
})

/** All papers that can be read without a computer, also those whose case the phone does not know any more. */
export const keptPapersAtom = connectionAtomRuntime
  .atom((get) => {
    followPapers(get)
    const computers = [...get(environmentCatalog.catalogValueAtom).entries.keys()]
    return Effect.map(Effect.forEach(computers, keptOf), (papers) => papers.flat())
  })
  .pipe(Atom.withLabel("mobile:kept-papers"))
