import * as Schema from "effect/Schema"
import { NonNegativeInt, OptionValue, PositiveInt, TrimmedNonEmptyString, UtcDateTime } from "../schema.ts"

export const ServerProcessSignal = Schema.Literals(["SIGINT", "SIGKILL"])
export type ServerProcessSignal = typeof ServerProcessSignal.Type

/** A process in the tree below the server's own. */
export const ServerProcessDiagnosticsEntry = Schema.Struct({
  pid: PositiveInt,
  startTimeMs: NonNegativeInt,
  ppid: NonNegativeInt,
  pgid: OptionValue(Schema.Int),
  status: TrimmedNonEmptyString,
  cpuPercent: Schema.Number,
  rssBytes: NonNegativeInt,
  elapsed: TrimmedNonEmptyString,
  command: TrimmedNonEmptyString,
  depth: NonNegativeInt,
  childPids: Schema.Array(PositiveInt)
})
export type ServerProcessDiagnosticsEntry = typeof ServerProcessDiagnosticsEntry.Type

export const ServerProcessDiagnosticsResult = Schema.Struct({
  serverPid: PositiveInt,
  readAt: UtcDateTime,
  processCount: NonNegativeInt,
  totalRssBytes: NonNegativeInt,
  totalCpuPercent: Schema.Number,
  processes: Schema.Array(ServerProcessDiagnosticsEntry),
  error: OptionValue(Schema.Struct({ message: TrimmedNonEmptyString }))
})
export type ServerProcessDiagnosticsResult = typeof ServerProcessDiagnosticsResult.Type

export const ServerProcessResourceHistoryInput = Schema.Struct({
  windowMs: NonNegativeInt,
  bucketMs: NonNegativeInt
})
export type ServerProcessResourceHistoryInput = typeof ServerProcessResourceHistoryInput.Type

export const ServerProcessResourceHistoryBucket = Schema.Struct({
  startedAt: UtcDateTime,
  endedAt: UtcDateTime,
  avgCpuPercent: Schema.Number,
  maxCpuPercent: Schema.Number,
  maxRssBytes: NonNegativeInt,
  maxProcessCount: NonNegativeInt
})
export type ServerProcessResourceHistoryBucket = typeof ServerProcessResourceHistoryBucket.Type

export const ServerProcessResourceHistorySummary = Schema.Struct({
  processKey: TrimmedNonEmptyString,
  pid: PositiveInt,
  ppid: NonNegativeInt,
  command: TrimmedNonEmptyString,
  depth: NonNegativeInt,
  isServerRoot: Schema.Boolean,
  firstSeenAt: UtcDateTime,
  lastSeenAt: UtcDateTime,
  currentCpuPercent: Schema.Number,
  avgCpuPercent: Schema.Number,
  maxCpuPercent: Schema.Number,
  cpuSecondsApprox: Schema.Number,
  currentRssBytes: NonNegativeInt,
  maxRssBytes: NonNegativeInt,
  sampleCount: NonNegativeInt
})
export type ServerProcessResourceHistorySummary = typeof ServerProcessResourceHistorySummary.Type

export const ServerProcessResourceHistoryFailureTag = Schema.Literals([
  "ProcessDiagnosticsQueryTimeoutError",
  "ProcessDiagnosticsQueryFailedError",
  "ProcessDiagnosticsServerProcessSignalError",
  "ProcessDiagnosticsNotDescendantError",
  "ProcessDiagnosticsSignalFailedError"
])
export type ServerProcessResourceHistoryFailureTag = typeof ServerProcessResourceHistoryFailureTag.Type

export const ServerProcessResourceHistoryResult = Schema.Struct({
  readAt: UtcDateTime,
  windowMs: NonNegativeInt,
  bucketMs: NonNegativeInt,
  sampleIntervalMs: NonNegativeInt,
  retainedSampleCount: NonNegativeInt,
  totalCpuSecondsApprox: Schema.Number,
  buckets: Schema.Array(ServerProcessResourceHistoryBucket),
  topProcesses: Schema.Array(ServerProcessResourceHistorySummary),
  error: OptionValue(
    Schema.Struct({ failureTag: ServerProcessResourceHistoryFailureTag, message: TrimmedNonEmptyString })
  )
})
export type ServerProcessResourceHistoryResult = typeof ServerProcessResourceHistoryResult.Type

export const ServerSignalProcessInput = Schema.Struct({
  pid: PositiveInt,
  /** The start time that was reported for the process, so that another one with the same pid is left alone. */
  startTimeMs: NonNegativeInt,
  signal: ServerProcessSignal
})
export type ServerSignalProcessInput = typeof ServerSignalProcessInput.Type

export const ServerSignalProcessResult = Schema.Struct({
  pid: PositiveInt,
  signal: ServerProcessSignal,
  signaled: Schema.Boolean,
  message: OptionValue(TrimmedNonEmptyString)
})
export type ServerSignalProcessResult = typeof ServerSignalProcessResult.Type
