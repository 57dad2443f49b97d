import * as Schema from "effect/Schema"
import { NonNegativeInt, PositiveInt, TrimmedNonEmptyString } from "../schema.ts"

// The messages between a computer's server and the process that samples its process tree. A message with a
// `requestId` asks for an answer that carries the same one.

export const RESOURCE_MONITOR_PROTOCOL_VERSION = 3

const message = <const Type extends string, Fields extends Schema.Struct.Fields>(
  type: Type,
  fields: Fields
) =>
  Schema.Struct({
    version: Schema.Literal(RESOURCE_MONITOR_PROTOCOL_VERSION),
    type: Schema.Literal(type),
    ...fields
  })

/** A process outside the server's tree that is sampled too. */
export const ResourceMonitorExternalProcess = Schema.Struct({
  pid: PositiveInt,
  startTimeMs: Schema.optionalKey(NonNegativeInt)
})
export type ResourceMonitorExternalProcess = typeof ResourceMonitorExternalProcess.Type

/** What can be measured on this computer. */
export const ResourceMonitorCapabilities = Schema.Struct({
  cumulativeCpuTime: Schema.Boolean,
  currentCpuPercent: Schema.Boolean,
  residentMemory: Schema.Boolean,
  virtualMemory: Schema.Boolean,
  ioBytes: Schema.Boolean,
  processStartTime: Schema.Boolean,
  processTree: Schema.Boolean
})
export type ResourceMonitorCapabilities = typeof ResourceMonitorCapabilities.Type

export const ResourceMonitorProcessSample = Schema.Struct({
  pid: PositiveInt,
  ppid: NonNegativeInt,
  startTimeMs: NonNegativeInt,
  runTimeMs: NonNegativeInt,
  name: Schema.String,
  command: Schema.String,
  status: Schema.String,
  cpuPercent: Schema.Number,
  cpuTimeMs: NonNegativeInt,
  residentBytes: NonNegativeInt,
  virtualBytes: NonNegativeInt,
  ioReadBytes: NonNegativeInt,
  ioWriteBytes: NonNegativeInt,
  ioSemantics: Schema.Literals(["storage", "all-io"])
})
export type ResourceMonitorProcessSample = typeof ResourceMonitorProcessSample.Type

export const ResourceMonitorProcessTableEntry = Schema.Struct({
  pid: PositiveInt,
  ppid: NonNegativeInt,
  name: Schema.String
})
export type ResourceMonitorProcessTableEntry = typeof ResourceMonitorProcessTableEntry.Type

export const ResourceMonitorConfigureCommand = message("configure", {
  rootPid: PositiveInt,
  sampleIntervalMs: NonNegativeInt,
  externalProcesses: Schema.Array(ResourceMonitorExternalProcess)
})
export type ResourceMonitorConfigureCommand = typeof ResourceMonitorConfigureCommand.Type

export const ResourceMonitorSetExternalProcessesCommand = message("setExternalProcesses", {
  processes: Schema.Array(ResourceMonitorExternalProcess)
})
export type ResourceMonitorSetExternalProcessesCommand =
  typeof ResourceMonitorSetExternalProcessesCommand.Type

export const ResourceMonitorSetSampleIntervalCommand = message("setSampleInterval", {
  sampleIntervalMs: NonNegativeInt
})
export type ResourceMonitorSetSampleIntervalCommand = typeof ResourceMonitorSetSampleIntervalCommand.Type

export const ResourceMonitorSetStreamingCommand = message("setStreaming", { enabled: Schema.Boolean })
export type ResourceMonitorSetStreamingCommand = typeof ResourceMonitorSetStreamingCommand.Type

export const ResourceMonitorSampleNowCommand = message("sampleNow", { requestId: TrimmedNonEmptyString })
export type ResourceMonitorSampleNowCommand = typeof ResourceMonitorSampleNowCommand.Type

export const ResourceMonitorProcessTableCommand = message("processTable", {
  requestId: TrimmedNonEmptyString
})
export type ResourceMonitorProcessTableCommand = typeof ResourceMonitorProcessTableCommand.Type

export const ResourceMonitorReadHistoryCommand = message("readHistory", {
  requestId: TrimmedNonEmptyString,
  windowMs: NonNegativeInt
})
export type ResourceMonitorReadHistoryCommand = typeof ResourceMonitorReadHistoryCommand.Type

export const ResourceMonitorShutdownCommand = message("shutdown", {})
export type ResourceMonitorShutdownCommand = typeof ResourceMonitorShutdownCommand.Type

/** Any message from the server to the monitor. */
export const ResourceMonitorCommand = Schema.Union([
  ResourceMonitorConfigureCommand,
  ResourceMonitorSetExternalProcessesCommand,
  ResourceMonitorSetSampleIntervalCommand,
  ResourceMonitorSetStreamingCommand,
  ResourceMonitorSampleNowCommand,
  ResourceMonitorProcessTableCommand,
  ResourceMonitorReadHistoryCommand,
  ResourceMonitorShutdownCommand
])
export type ResourceMonitorCommand = typeof ResourceMonitorCommand.Type

export const ResourceMonitorHelloEvent = message("hello", {
  sidecarVersion: TrimmedNonEmptyString,
  sidecarPid: PositiveInt,
  platform: TrimmedNonEmptyString,
  arch: TrimmedNonEmptyString,
  capabilities: ResourceMonitorCapabilities
})
export type ResourceMonitorHelloEvent = typeof ResourceMonitorHelloEvent.Type

export const ResourceMonitorSnapshotEvent = message("snapshot", {
  sequence: NonNegativeInt,
  sampledAtUnixMs: NonNegativeInt,
  collectionDurationMicros: NonNegativeInt,
  scannedProcessCount: NonNegativeInt,
  retainedProcessCount: NonNegativeInt,
  inaccessibleProcessCount: NonNegativeInt,
  requestId: Schema.optionalKey(TrimmedNonEmptyString),
  externalProcesses: Schema.optionalKey(Schema.Array(ResourceMonitorExternalProcess)),
  processes: Schema.Array(ResourceMonitorProcessSample)
})
export type ResourceMonitorSnapshotEvent = typeof ResourceMonitorSnapshotEvent.Type

export const ResourceMonitorProcessTableEvent = message("processTable", {
  requestId: TrimmedNonEmptyString,
  processes: Schema.Array(ResourceMonitorProcessTableEntry)
})
export type ResourceMonitorProcessTableEvent = typeof ResourceMonitorProcessTableEvent.Type

export const ResourceMonitorHistoryChunkEvent = message("historyChunk", {
  requestId: TrimmedNonEmptyString,
  done: Schema.Boolean,
  snapshots: Schema.Array(ResourceMonitorSnapshotEvent)
})
export type ResourceMonitorHistoryChunkEvent = typeof ResourceMonitorHistoryChunkEvent.Type

export const ResourceMonitorErrorEvent = message("error", {
  code: TrimmedNonEmptyString,
  message: TrimmedNonEmptyString,
  recoverable: Schema.Boolean
})
export type ResourceMonitorErrorEvent = typeof ResourceMonitorErrorEvent.Type

/** Any message from the monitor to the server. */
export const ResourceMonitorEvent = Schema.Union([
  ResourceMonitorHelloEvent,
  ResourceMonitorSnapshotEvent,
  ResourceMonitorProcessTableEvent,
  ResourceMonitorHistoryChunkEvent,
  ResourceMonitorErrorEvent
])
export type ResourceMonitorEvent = typeof ResourceMonitorEvent.Type
