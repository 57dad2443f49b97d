import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { isSaved } from "../../case-files/papers/paper"
import { followPapers, papersOnPhone } from "../../case-files/papers/papersOnPhone"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"

const papers = Atom.family((key: string) => {
  const [environmentId, folder, paths] = JSON.parse(key) as [string, string, ReadonlyArray<string>]
  return connectionAtomRuntime
    .atom((get) => {
      followPapers(get)
      return papersOnPhone(EnvironmentId.make(environmentId), { folder, paths: new Set(paths) }).pipe(
        Effect.map((found): ReadonlySet<string> => new Set(found.filter(isSaved).map(({ path }) => path)))
      )
    })
    .pipe(Atom.withLabel(`mobile:saved-papers:${environmentId}`))
})

/** Which of a case's papers can be read without its computer, by their paths. */
export const savedPapersAtom = (environmentId: string, folder: string, paths: ReadonlyArray<string>) =>
  papers(JSON.stringify([environmentId, folder, paths]))
