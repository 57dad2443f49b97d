import * as Schema from "effect/Schema"
import { NonNegativeInt, PositiveInt } from "../schema.ts"

const count = Schema.optionalKey(NonNegativeInt)

/** How full a thread's context window is. */
export const ThreadTokenUsageSnapshot = Schema.Struct({
  usedTokens: NonNegativeInt,
  totalProcessedTokens: count,
  maxTokens: Schema.optionalKey(PositiveInt),
  inputTokens: count,
  cachedInputTokens: count,
  outputTokens: count,
  reasoningOutputTokens: count,
  lastUsedTokens: count,
  lastInputTokens: count,
  lastCachedInputTokens: count,
  lastOutputTokens: count,
  lastReasoningOutputTokens: count,
  toolUses: count,
  durationMs: count,
  compactsAutomatically: Schema.optionalKey(Schema.Boolean),
  autoCompactThreshold: Schema.optionalKey(PositiveInt)
})
export type ThreadTokenUsageSnapshot = typeof ThreadTokenUsageSnapshot.Type

const mainAgentUsage = {
  usageScope: Schema.Literal("main_agent"),
  cachedInputTokens: count,
  cacheCreationTokens: count,
  reasoningTokens: count,
  hasSubagents: Schema.Boolean
}

/** What the main agent used in one turn. Only a complete record is sure to have both counts. */
export const TurnTokenUsage = Schema.Union([
  Schema.Struct({
    ...mainAgentUsage,
    usageStatus: Schema.Literal("complete"),
    inputTokens: NonNegativeInt,
    outputTokens: NonNegativeInt
  }),
  Schema.Struct({
    ...mainAgentUsage,
    usageStatus: Schema.Literals(["partial", "unavailable"]),
    inputTokens: count,
    outputTokens: count
  })
])
export type TurnTokenUsage = typeof TurnTokenUsage.Type

export const RuntimeTaskUsage = Schema.Struct({
  totalTokens: NonNegativeInt,
  inputTokens: count,
  cachedInputTokens: count,
  outputTokens: count,
  reasoningOutputTokens: count,
  toolUses: count,
  durationMs: count
})
export type RuntimeTaskUsage = typeof RuntimeTaskUsage.Type
