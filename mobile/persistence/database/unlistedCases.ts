import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationProjectShell } from "@quarnix/contracts/orchestration/projects"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { MobileDatabase } from "./MobileDatabase"

// When a case disappears from its computer's list, it was deleted, or the list was incomplete and the case comes back. Until
// that is clear, the phone keeps all that it has of the case.

const VERSION = 1

const UnlistedCase = Schema.Struct({
  id: Schema.String,
  title: Schema.String,
  workspaceRoot: Schema.String,
  /** The latest event of its computer that the phone knew while the case was listed. */
  listedAt: Schema.Int,
  /** True once the computer has deleted the case. */
  isDeleted: Schema.Boolean,
  /** True once the papers that were only looked at are gone. The others, such as saved ones, stay. */
  isCleared: Schema.optionalKey(Schema.Boolean)
})
export type UnlistedCase = typeof UnlistedCase.Type

const read = Schema.decodeUnknownOption(Schema.fromJsonString(Schema.Array(UnlistedCase)))

export const loadUnlistedCases = Effect.fnUntraced(function* (environmentId: EnvironmentId) {
  const database = yield* MobileDatabase
  const rows = yield* database.loadCacheList(environmentId, "unlisted-case", "")
  return Option.getOrElse(read(rows), (): ReadonlyArray<UnlistedCase> => [])
})

export const saveUnlistedCases = Effect.fnUntraced(function* (
  environmentId: EnvironmentId,
  cases: ReadonlyArray<UnlistedCase>
) {
  const database = yield* MobileDatabase
  const rows = cases.map((each) => ({
    kind: "unlisted-case" as const,
    cacheKey: each.id,
    schemaVersion: VERSION,
    payload: JSON.stringify(each)
  }))
  yield* database.saveCaches(environmentId, rows)
})

export const unlisted = (
  { id, title, workspaceRoot }: OrchestrationProjectShell,
  listedAt: number
): UnlistedCase => ({ id, title, workspaceRoot, listedAt, isDeleted: false })
