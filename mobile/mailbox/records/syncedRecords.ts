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

// What computers publish for the time in which they are away. Each record is stored where the query for the same answer
// keeps its last one, so screens that follow the query show it.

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
  madeAt: ({ asOf }) => asOf
})
export const storedCaseOverview = version1(VeskoraCaseOverview, "case-list")
export const storedCaseMaterials = version1(VeskoraCaseMaterials, "case-list")

/** They share a kind with the list of cases. */
export const caseDetailCacheKey = (
  environmentId: string,
  projectId: string,
  part: "overview" | "materials"
): string => JSON.stringify(["case-detail", environmentId, projectId, part])

/** When the computer made it, by its own clock and by the phone's moments. Given is what it says of that itself. */
type Made = (sealed: string | undefined) => Pick<ArrivedRow<unknown>, "askedAt" | "fetchedAt">

/** One of a kind, named like its collection. */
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

/** One for each case, named like it. */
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
