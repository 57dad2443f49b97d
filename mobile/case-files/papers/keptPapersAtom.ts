import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { isSaved } from "./paper"
import { followPapers, papersWithCases } from "./papersOnPhone"

/** All papers that can be read without a computer, also those whose case the phone does not know any more. */
export const keptPapersAtom = connectionAtomRuntime
  .atom((get) => {
    followPapers(get)
    const computers = [...get(environmentCatalog.catalogValueAtom).entries.keys()]
    return Effect.map(Effect.forEach(computers, papersWithCases), (papers) => papers.flat().filter(isSaved))
  })
  .pipe(Atom.withLabel("mobile:kept-papers"))
