import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { listCachedCaseFiles, subscribeCaseFileCache } from "../../case-files/cache/caseFileCache"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"

const papers = Atom.family((key: string) => {
  const [environmentId, folder, wanted] = JSON.parse(key) as [string, string, ReadonlyArray<string>]
  const paths = new Set(wanted)
  return connectionAtomRuntime
    .atom((get) => {
      get.addFinalizer(subscribeCaseFileCache(() => get.refreshSelf()))
      return Effect.gen(function* () {
        const database = yield* MobileDatabase
        const texts = yield* database.listCacheKeys(environmentId, "case-text", `[${JSON.stringify(folder)},`)
        const files = yield* Effect.promise(() =>
          listCachedCaseFiles(EnvironmentId.make(environmentId), ({ relativePath }) =>
            paths.has(relativePath)
          )
        )
        return new Set([
          ...texts.map((each) => (JSON.parse(each) as [folder: string, path: string])[1]),
          ...files.map(({ relativePath }) => relativePath)
        ]) as ReadonlySet<string>
      })
    })
    .pipe(Atom.withLabel(`mobile:saved-papers:${environmentId}`))
})

/** Which of a case's papers can be read without its computer, by their paths: fetched as files, or as texts. */
export const savedPapersAtom = (environmentId: string, folder: string, paths: ReadonlyArray<string>) =>
  papers(JSON.stringify([environmentId, folder, paths]))
