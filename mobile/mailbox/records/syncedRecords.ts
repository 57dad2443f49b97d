import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import {
  VeskoraCaseMaterials,
  VeskoraCaseOverview,
  VeskoraRevenueSummary
} from "@quarnix/contracts/product/caseMethods"
import { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import { type ArrivedRow, defineStoredAnswer, type StoredAnswerOptions } from "../../connection/storedAnswer"

// Computers publish their latest answers for the time when they are away. Each record is stored in the place of the answer to
// the same query, so every screen that uses the query shows it.

const version1 = <Answer extends { readonly generatedAt?: string }>(
  answer: StoredAnswerOptions<Answer>["answer"],
  kind: StoredAnswerOptions<Answer>["kind"]
) => defineStoredAnswer({ answer, kind, schemaVersion: 1, madeAt: ({ generatedAt }) => generatedAt })

export const SNAPSHOT_KEY = "snapshot"
export const REVENUE_KEY = "summary"

export const storedWorkbench = version1(VeskoraWorkbenchSnapshot, "workbench")
export const storedAssistant = version1(VeskoraAssistantSnapshot, "assistant")
export const storedRevenue = defineStoredAnswer({
  answer: VeskoraRevenueSummary,
  kind: "revenue",
  schemaVersion: 1,
  // `asOf` is the moment to which the fees refer: for all answers of a day, that may be its beginning.
  madeAt: () => undefined
})
export const storedCaseOverview = version1(VeskoraCaseOverview, "case-list")
export const storedCaseMaterials = version1(VeskoraCaseMaterials, "case-list")

/** These rows are stored under the kind "case-list", like the list of cases. So their keys must differ from that of the list. */
export const caseDetailCacheKey = (
  environmentId: string,
  projectId: string,
  part: "overview" | "materials"
): string => JSON.stringify(["case-detail", environmentId, projectId, part])

/**
 * The times of a record: when the computer made it, and the moment up to which it contains this phone's decisions. Takes the
 * time that is sealed in the record.
 */
type Made = (sealed: string | undefined) => Pick<ArrivedRow<unknown>, "askedAt" | "fetchedAt">

/** A collection with one record, named like the collection: "office:workbench". */
const single = <Answer>(
  name: string,
  cacheKey: string,
  stored: ReturnType<typeof defineStoredAnswer<Answer>>
) => ({
  newsOf: (environmentId: EnvironmentId, suffix: string, value: unknown, made: Made) =>
    Effect.gen(function* () {
      if (suffix !== name) return null
      const snapshot = yield* Schema.decodeUnknownEffect(Schema.toCodecJson(stored.answer))(value)
      return yield* stored.newsOf(environmentId, cacheKey, {
        ...made(stored.madeAt(snapshot as Answer)),
        snapshot: snapshot as Answer
      })
    })
})

/** A collection with one record for each case, named by the id of the case: "office:case-3". */
const ofCase = <Answer extends { readonly projectId: string }>(
  part: "overview" | "materials",
  stored: ReturnType<typeof defineStoredAnswer<Answer>>
) => ({
  newsOf: (environmentId: EnvironmentId, suffix: string, value: unknown, made: Made) =>
    Effect.gen(function* () {
      const snapshot = (yield* Schema.decodeUnknownEffect(Schema.toCodecJson(stored.answer))(value)) as Answer
      // A record named after one case must not bring the papers of another.
      if (snapshot.projectId !== suffix) return null
      const key = caseDetailCacheKey(environmentId, suffix, part)
      return yield* stored.newsOf(environmentId, key, { ...made(stored.madeAt(snapshot)), snapshot })
    })
})

const COLLECTIONS = {
  workbench: single("workbench", SNAPSHOT_KEY, storedWorkbench),
  assistant: single("assistant", SNAPSHOT_KEY, storedAssistant),
  revenue: single("revenue", REVENUE_KEY, storedRevenue),
  case_overview: ofCase("overview", storedCaseOverview),
  case_materials: ofCase("materials", storedCaseMaterials)
} as const

export type SyncedCollection = (typeof COLLECTIONS)[keyof typeof COLLECTIONS]

export const syncedCollection = (name: string): SyncedCollection | undefined =>
  Object.hasOwn(COLLECTIONS, name) ? COLLECTIONS[name as keyof typeof COLLECTIONS] : undefined
