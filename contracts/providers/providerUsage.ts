import * as Schema from "effect/Schema"
import { ForwardCompatibleArray, IsoDateTime, NonNegativeInt, TrimmedNonEmptyString } from "../schema.ts"
import { UsageLimitSourceId, UsageLimitSourceKind } from "../settings/usageLimitSources.ts"
import { ProviderDriverKind, ProviderInstanceId } from "./providerInstances.ts"

/** How much of an allowance is used, in a span of time after which it starts anew. */
export const ServerProviderUsageWindow = Schema.Struct({
  id: TrimmedNonEmptyString,
  kind: Schema.Literals(["session", "weekly", "monthly", "other"]),
  label: TrimmedNonEmptyString,
  usedPercent: Schema.Finite.check(Schema.isBetween({ minimum: 0, maximum: 100 })),
  resetsAt: Schema.optionalKey(IsoDateTime),
  windowDurationMins: Schema.optionalKey(NonNegativeInt)
})
export type ServerProviderUsageWindow = typeof ServerProviderUsageWindow.Type

/** Credits that start a window anew before its time. */
export const ServerProviderResetCredits = Schema.Struct({
  availableCount: NonNegativeInt,
  nextExpiresAt: Schema.optionalKey(IsoDateTime),
  nextCreditId: Schema.optionalKey(TrimmedNonEmptyString)
})
export type ServerProviderResetCredits = typeof ServerProviderResetCredits.Type

export const ServerProviderUsageLimits = Schema.Struct({
  checkedAt: IsoDateTime,
  windows: ForwardCompatibleArray(ServerProviderUsageWindow),
  resetCredits: Schema.optionalKey(ServerProviderResetCredits),
  unavailable: Schema.optionalKey(
    Schema.Struct({
      reason: Schema.Literals(["unsupported", "probeFailed"]),
      message: Schema.optionalKey(TrimmedNonEmptyString)
    })
  )
})
export type ServerProviderUsageLimits = typeof ServerProviderUsageLimits.Type

/** Reported by the agent itself. One window that can't be read fails the whole update. */
export const ProviderUsageLimitsUpdate = Schema.Struct({ windows: Schema.Array(ServerProviderUsageWindow) })
export type ProviderUsageLimitsUpdate = typeof ProviderUsageLimitsUpdate.Type

export const UsageLimitSourceAccount = Schema.Struct({
  id: TrimmedNonEmptyString,
  driver: ProviderDriverKind,
  email: Schema.optionalKey(TrimmedNonEmptyString),
  plan: Schema.optionalKey(TrimmedNonEmptyString),
  usageLimits: ServerProviderUsageLimits
})
export type UsageLimitSourceAccount = typeof UsageLimitSourceAccount.Type

export const UsageLimitSourceSnapshot = Schema.Struct({
  id: UsageLimitSourceId,
  kind: UsageLimitSourceKind,
  label: TrimmedNonEmptyString,
  checkedAt: IsoDateTime,
  accounts: ForwardCompatibleArray(UsageLimitSourceAccount),
  error: Schema.optionalKey(TrimmedNonEmptyString)
})
export type UsageLimitSourceSnapshot = typeof UsageLimitSourceSnapshot.Type

export const UsageLimitSourceSnapshots = ForwardCompatibleArray(UsageLimitSourceSnapshot)
export type UsageLimitSourceSnapshots = typeof UsageLimitSourceSnapshots.Type

export const UsageLimitSourceConsumeResetCreditInput = Schema.Struct({
  sourceId: UsageLimitSourceId,
  accountId: TrimmedNonEmptyString,
  creditId: TrimmedNonEmptyString
})
export type UsageLimitSourceConsumeResetCreditInput = typeof UsageLimitSourceConsumeResetCreditInput.Type

/** A credit of an instance's own account, or of an account that a source knows. */
export const ProviderConsumeResetCreditInput = Schema.Union([
  Schema.Struct({ instanceId: ProviderInstanceId }),
  UsageLimitSourceConsumeResetCreditInput
])
export type ProviderConsumeResetCreditInput = typeof ProviderConsumeResetCreditInput.Type

export const ProviderConsumeResetCreditOutcome = Schema.Literals([
  "reset",
  "nothingToReset",
  "noCredit",
  "alreadyRedeemed"
])
export type ProviderConsumeResetCreditOutcome = typeof ProviderConsumeResetCreditOutcome.Type

export const ProviderConsumeResetCreditResult = Schema.Struct({
  outcome: ProviderConsumeResetCreditOutcome,
  warning: Schema.optionalKey(TrimmedNonEmptyString)
})
export type ProviderConsumeResetCreditResult = typeof ProviderConsumeResetCreditResult.Type

export class UsageLimitSourceError extends Schema.TaggedError<UsageLimitSourceError>()(
  "UsageLimitSourceError",
  { detail: Schema.String }
) {
  override get message(): string {
    return this.detail
  }
}

/** What every account has used, at one moment. */
export const UsageLimitsReport = Schema.Struct({
  createdAt: IsoDateTime,
  accounts: Schema.Array(
    Schema.Struct({
      id: TrimmedNonEmptyString,
      driver: ProviderDriverKind,
      label: TrimmedNonEmptyString,
      plan: Schema.optionalKey(TrimmedNonEmptyString),
      email: Schema.optionalKey(TrimmedNonEmptyString),
      sourceLabel: Schema.optionalKey(TrimmedNonEmptyString),
      instanceId: Schema.optionalKey(ProviderInstanceId),
      /** Redeems a credit of this account. */
      resetCreditInput: Schema.optionalKey(ProviderConsumeResetCreditInput),
      displayName: Schema.optionalKey(Schema.String),
      accentColor: Schema.optionalKey(Schema.String),
      limits: ServerProviderUsageLimits
    })
  ),
  notices: Schema.Array(Schema.String)
})
export type UsageLimitsReport = typeof UsageLimitsReport.Type
