import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { listCachedCaseFiles, subscribeCaseFileCache } from "../../case-files/cache/caseFileCache"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"

const ReadTexts = Schema.fromJsonString(
  Schema.Array(Schema.Struct({ snapshot: Schema.Struct({ relativePath: Schema.String }) }))
)

const papers = Atom.family((key: string) => {
  const [environmentId, folder] = JSON.parse(key) as [string, string]
  return connectionAtomRuntime
    .atom((get) => {
      get.addFinalizer(subscribeCaseFileCache(() => get.refreshSelf()))
      return Effect.gen(function* () {
        const database = yield* MobileDatabase
        const rows = yield* database.loadCacheList(environmentId, "case-text", `[${JSON.stringify(folder)},`)
        const texts = yield* Schema.decodeEffect(ReadTexts)(rows)
        const files = yield* Effect.promise(() => listCachedCaseFiles(EnvironmentId.make(environmentId)))
        return new Set([
          ...texts.map(({ snapshot }) => snapshot.relativePath),
          ...files.map(({ relativePath }) => relativePath)
        ]) as ReadonlySet<string>
      })
    })
    .pipe(Atom.withLabel(`mobile:saved-papers:${environmentId}`))
})

/** By their paths, the papers in a case's folder that can be read without its computer: fetched as files, or as texts. */
export const savedPapersAtom = (environmentId: string, folder: string) =>
  papers(JSON.stringify([environmentId, folder]))
