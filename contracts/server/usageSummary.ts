import * as Schema from "effect/Schema"
import { NonNegativeInt, OpaqueFailure, TrimmedNonEmptyString } from "../schema.ts"

export const USAGE_CONTRACT_VERSION = 5
/** Summaries made under this or a later version can be added to current ones. */
export const USAGE_MERGE_COMPATIBLE_SINCE = 4

export const UsageProviderKind = Schema.Literals(["claude", "codex", "grok"])
export type UsageProviderKind = typeof UsageProviderKind.Type

/** Year, month and day in digits. Whether the day exists is not checked. */
export const UsageDay = TrimmedNonEmptyString.check(Schema.isPattern(/^\d{4}-\d{2}-\d{2}$/)).pipe(
  Schema.brand("UsageDay")
)
export type UsageDay = typeof UsageDay.Type

export const UsageResolution = Schema.Literals(["day", "hour"])
export type UsageResolution = typeof UsageResolution.Type

export const UsageCostSource = Schema.Literals(["providerReported", "modelPriced", "unpriced"])
export type UsageCostSource = typeof UsageCostSource.Type

export const UsageSourceStatus = Schema.Literals(["ok", "missing", "partial", "failed"])
export type UsageSourceStatus = typeof UsageSourceStatus.Type

export const UsagePricingStatus = Schema.Literals(["fresh", "cached", "unavailable"])
export type UsagePricingStatus = typeof UsagePricingStatus.Type

export const UsageTokenTotals = Schema.Struct({
  uncachedInputTokens: NonNegativeInt,
  cachedInputTokens: NonNegativeInt,
  cacheCreationTokens: NonNegativeInt,
  outputTokens: NonNegativeInt,
  reasoningTokens: NonNegativeInt
})
export type UsageTokenTotals = typeof UsageTokenTotals.Type

/** What one model used in one day or hour. */
export const UsageBucket = Schema.Struct({
  day: UsageDay,
  /** Present where the summary counts by the hour. */
  hourStart: Schema.optionalKey(TrimmedNonEmptyString),
  provider: UsageProviderKind,
  model: TrimmedNonEmptyString,
  totals: UsageTokenTotals,
  costUsd: Schema.Number,
  cacheSavingsUsd: Schema.Number,
  costSource: UsageCostSource,
  records: NonNegativeInt,
  unpricedRecords: NonNegativeInt,
  sessions: NonNegativeInt
})
export type UsageBucket = typeof UsageBucket.Type

/** Tells one store of logs from another, so that none is counted twice. */
export const UsageSourceFingerprint = Schema.Struct({
  hostId: TrimmedNonEmptyString,
  provider: UsageProviderKind,
  resolvedHomePath: TrimmedNonEmptyString,
  volumeId: Schema.String
})
export type UsageSourceFingerprint = typeof UsageSourceFingerprint.Type

export const UsageSource = Schema.Struct({
  fingerprint: UsageSourceFingerprint,
  status: UsageSourceStatus,
  scannedFiles: NonNegativeInt,
  skippedFiles: NonNegativeInt,
  malformedRecords: NonNegativeInt,
  distinctSessions: NonNegativeInt,
  message: Schema.NullOr(TrimmedNonEmptyString)
})
export type UsageSource = typeof UsageSource.Type

export const UsagePricing = Schema.Struct({
  status: UsagePricingStatus,
  source: TrimmedNonEmptyString,
  fetchedAt: Schema.NullOr(Schema.String),
  knownModels: NonNegativeInt
})
export type UsagePricing = typeof UsagePricing.Type

/** Both `sinceDay` and `untilDay` belong to the window. */
export const UsageSummaryInput = Schema.Struct({
  sinceDay: UsageDay,
  untilDay: UsageDay,
  timeZone: TrimmedNonEmptyString,
  resolution: Schema.optionalKey(UsageResolution),
  sinceTime: Schema.optionalKey(TrimmedNonEmptyString),
  untilTime: Schema.optionalKey(TrimmedNonEmptyString)
})
export type UsageSummaryInput = typeof UsageSummaryInput.Type

export const UsageSummary = Schema.Struct({
  contractVersion: Schema.Number,
  readAt: Schema.String,
  timeZone: TrimmedNonEmptyString,
  sinceDay: UsageDay,
  untilDay: UsageDay,
  buckets: Schema.Array(UsageBucket),
  sources: Schema.Array(UsageSource),
  pricing: UsagePricing,
  scanDurationMs: NonNegativeInt
})
export type UsageSummary = typeof UsageSummary.Type

export class UsageReadError extends Schema.TaggedError<UsageReadError>()("UsageReadError", {
  reason: Schema.Literals(["scanFailed", "invalidWindow"]),
  detail: TrimmedNonEmptyString,
  cause: Schema.optionalKey(OpaqueFailure)
}) {
  override get message(): string {
    return `Usage read failed (${this.reason}): ${this.detail}`
  }
}
