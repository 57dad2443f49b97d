import * as Schema from "effect/Schema"
import { HostPowerSnapshot } from "../environment/backgroundActivity.ts"
import { NonNegativeInt, OptionValue, PositiveInt, TrimmedNonEmptyString, UtcDateTime } from "../schema.ts"
import { DesktopElectronProcessType } from "./desktopHostTelemetry.ts"

/** What the figures on reading and writing count. */
export const ResourceTelemetryIoSemantics = Schema.Literals(["storage", "logical", "all-io", "unavailable"])
export type ResourceTelemetryIoSemantics = typeof ResourceTelemetryIoSemantics.Type

export const ResourceTelemetryProcessCategory = Schema.Literals([
  "server",
  "server-child",
  "provider-root",
  "terminal-root",
  "electron-main",
  "electron-renderer",
  "electron-gpu",
  "electron-utility",
  "resource-monitor",
  "unknown-orvel"
])
export type ResourceTelemetryProcessCategory = typeof ResourceTelemetryProcessCategory.Type

export const ResourceTelemetrySourceStatus = Schema.Literals([
  "starting",
  "healthy",
  "degraded",
  "unavailable",
  "stopped"
])
export type ResourceTelemetrySourceStatus = typeof ResourceTelemetrySourceStatus.Type

/** The whole computer at a glance. */
export const HostResourcesSnapshot = Schema.Struct({
  sampledAt: NonNegativeInt,
  /** The share of all processors in use, from 0 to 1. */
  cpuUtilization: Schema.NullOr(Schema.Number.check(Schema.isBetween({ minimum: 0, maximum: 1 }))),
  cpuCount: NonNegativeInt,
  availableMemoryBytes: NonNegativeInt,
  totalMemoryBytes: NonNegativeInt
})
export type HostResourcesSnapshot = typeof HostResourcesSnapshot.Type

/** A pid alone may come to name another process. */
export const ResourceTelemetryProcessIdentity = Schema.Struct({
  pid: PositiveInt,
  startTimeMs: NonNegativeInt
})
export type ResourceTelemetryProcessIdentity = typeof ResourceTelemetryProcessIdentity.Type

export const ResourceTelemetryProcess = Schema.Struct({
  identity: ResourceTelemetryProcessIdentity,
  ppid: NonNegativeInt,
  childPids: Schema.Array(PositiveInt),
  depth: NonNegativeInt,
  name: Schema.String,
  command: Schema.String,
  status: Schema.String,
  category: ResourceTelemetryProcessCategory,
  electronType: Schema.optionalKey(DesktopElectronProcessType),
  electronServiceName: Schema.optionalKey(Schema.String),
  cpuPercent: Schema.Number,
  cpuTimeMs: NonNegativeInt,
  residentBytes: NonNegativeInt,
  peakResidentBytes: NonNegativeInt,
  virtualBytes: NonNegativeInt,
  ioReadBytes: NonNegativeInt,
  ioWriteBytes: NonNegativeInt,
  ioReadBytesPerSecond: Schema.Number,
  ioWriteBytesPerSecond: Schema.Number,
  ioSemantics: ResourceTelemetryIoSemantics,
  idleWakeupsPerSecond: Schema.optionalKey(Schema.Number),
  runTimeMs: NonNegativeInt,
  firstSeenAt: UtcDateTime,
  lastSeenAt: UtcDateTime
})
export type ResourceTelemetryProcess = typeof ResourceTelemetryProcess.Type

export const ResourceTelemetryAggregate = Schema.Struct({
  processCount: NonNegativeInt,
  currentCpuPercent: Schema.Number,
  cpuTimeMs: NonNegativeInt,
  currentRssBytes: NonNegativeInt,
  peakRssBytes: NonNegativeInt,
  ioReadBytes: NonNegativeInt,
  ioWriteBytes: NonNegativeInt,
  ioReadBytesPerSecond: Schema.Number,
  ioWriteBytesPerSecond: Schema.Number,
  processStarts: NonNegativeInt,
  processExits: NonNegativeInt
})
export type ResourceTelemetryAggregate = typeof ResourceTelemetryAggregate.Type

export const ResourceTelemetryGroups = Schema.Struct({
  backend: ResourceTelemetryAggregate,
  electron: ResourceTelemetryAggregate,
  monitor: ResourceTelemetryAggregate,
  /** Every process of the desktop program. */
  allOrvel: ResourceTelemetryAggregate
})
export type ResourceTelemetryGroups = typeof ResourceTelemetryGroups.Type

export const ResourceTelemetrySourceHealth = Schema.Struct({
  status: ResourceTelemetrySourceStatus,
  lastSampleAt: OptionValue(UtcDateTime),
  lastError: OptionValue(TrimmedNonEmptyString)
})
export type ResourceTelemetrySourceHealth = typeof ResourceTelemetrySourceHealth.Type

/** Whether the figures can be trusted. */
export const ResourceTelemetryHealth = Schema.Struct({
  native: ResourceTelemetrySourceHealth,
  desktop: ResourceTelemetrySourceHealth,
  sidecarVersion: OptionValue(TrimmedNonEmptyString),
  sidecarPid: OptionValue(PositiveInt),
  restartCount: NonNegativeInt,
  collectionDurationMicros: NonNegativeInt,
  scannedProcessCount: NonNegativeInt,
  retainedProcessCount: NonNegativeInt,
  inaccessibleProcessCount: NonNegativeInt
})
export type ResourceTelemetryHealth = typeof ResourceTelemetryHealth.Type

/** What one operation of one component read and wrote. */
export const ResourceAttributionEntry = Schema.Struct({
  component: TrimmedNonEmptyString,
  operation: TrimmedNonEmptyString,
  logicalReadBytes: NonNegativeInt,
  logicalWriteBytes: NonNegativeInt,
  count: NonNegativeInt,
  durationMs: NonNegativeInt
})
export type ResourceAttributionEntry = typeof ResourceAttributionEntry.Type

export const ResourceAttributionSnapshot = Schema.Struct({
  readAt: UtcDateTime,
  entries: Schema.Array(ResourceAttributionEntry)
})
export type ResourceAttributionSnapshot = typeof ResourceAttributionSnapshot.Type

export const ResourceTelemetrySnapshot = Schema.Struct({
  readAt: UtcDateTime,
  sampleIntervalMs: NonNegativeInt,
  processes: Schema.Array(ResourceTelemetryProcess),
  groups: ResourceTelemetryGroups,
  power: HostPowerSnapshot,
  speedLimitPercent: OptionValue(Schema.Number),
  attribution: ResourceAttributionSnapshot,
  health: ResourceTelemetryHealth
})
export type ResourceTelemetrySnapshot = typeof ResourceTelemetrySnapshot.Type

export const ResourceTelemetryHistoryInput = Schema.Struct({
  windowMs: NonNegativeInt,
  bucketMs: NonNegativeInt
})
export type ResourceTelemetryHistoryInput = typeof ResourceTelemetryHistoryInput.Type

export const ResourceTelemetryHistoryBucket = Schema.Struct({
  startedAt: UtcDateTime,
  endedAt: UtcDateTime,
  avgCpuPercent: Schema.Number,
  maxCpuPercent: Schema.Number,
  maxRssBytes: NonNegativeInt,
  ioReadBytes: NonNegativeInt,
  ioWriteBytes: NonNegativeInt,
  maxProcessCount: NonNegativeInt
})
export type ResourceTelemetryHistoryBucket = typeof ResourceTelemetryHistoryBucket.Type

export const ResourceTelemetryProcessSummary = Schema.Struct({
  identity: ResourceTelemetryProcessIdentity,
  ppid: NonNegativeInt,
  depth: NonNegativeInt,
  name: Schema.String,
  command: Schema.String,
  category: ResourceTelemetryProcessCategory,
  firstSeenAt: UtcDateTime,
  lastSeenAt: UtcDateTime,
  currentCpuPercent: Schema.Number,
  avgCpuPercent: Schema.Number,
  maxCpuPercent: Schema.Number,
  cpuTimeMs: NonNegativeInt,
  currentRssBytes: NonNegativeInt,
  peakRssBytes: NonNegativeInt,
  ioReadBytes: NonNegativeInt,
  ioWriteBytes: NonNegativeInt,
  ioSemantics: ResourceTelemetryIoSemantics,
  sampleCount: NonNegativeInt
})
export type ResourceTelemetryProcessSummary = typeof ResourceTelemetryProcessSummary.Type

export const ResourceTelemetryHistory = Schema.Struct({
  readAt: UtcDateTime,
  windowMs: NonNegativeInt,
  bucketMs: NonNegativeInt,
  sampleIntervalMs: NonNegativeInt,
  retainedSampleCount: NonNegativeInt,
  buckets: Schema.Array(ResourceTelemetryHistoryBucket),
  topProcesses: Schema.Array(ResourceTelemetryProcessSummary),
  health: ResourceTelemetryHealth
})
export type ResourceTelemetryHistory = typeof ResourceTelemetryHistory.Type

export const ResourceTelemetryRetryResult = Schema.Struct({
  accepted: Schema.Boolean,
  snapshot: ResourceTelemetrySnapshot
})
export type ResourceTelemetryRetryResult = typeof ResourceTelemetryRetryResult.Type
