import * as Schema from "effect/Schema"
import { DesktopUpdateStateSchema } from "../desktop/desktopUpdates.ts"
import { HostPowerSnapshot } from "../environment/backgroundActivity.ts"
import { NonNegativeInt, PositiveInt, TrimmedNonEmptyString } from "../schema.ts"

// The messages between a computer's server and the shell of the desktop program.

const message = <const Type extends string, Fields extends Schema.Struct.Fields>(
  type: Type,
  fields: Fields
) => Schema.Struct({ version: Schema.Literal(1), type: Schema.Literal(type), ...fields })

export const DesktopElectronProcessType = Schema.Literals([
  "Browser",
  "Tab",
  "Utility",
  "Zygote",
  "Sandbox helper",
  "GPU",
  "Pepper Plugin",
  "Pepper Plugin Broker",
  "Unknown"
])
export type DesktopElectronProcessType = typeof DesktopElectronProcessType.Type

export const DesktopElectronProcessMetric = Schema.Struct({
  pid: PositiveInt,
  creationTimeMs: NonNegativeInt,
  type: DesktopElectronProcessType,
  name: Schema.optionalKey(Schema.String),
  serviceName: Schema.optionalKey(Schema.String),
  cpuPercent: Schema.Number,
  cumulativeCpuSeconds: Schema.optionalKey(Schema.Number),
  idleWakeupsPerSecond: Schema.Number,
  workingSetBytes: NonNegativeInt,
  peakWorkingSetBytes: NonNegativeInt
})
export type DesktopElectronProcessMetric = typeof DesktopElectronProcessMetric.Type

export const DesktopHostTelemetryHello = message("desktopTelemetryHello", { electronPid: PositiveInt })
export type DesktopHostTelemetryHello = typeof DesktopHostTelemetryHello.Type

export const DesktopHostTelemetrySnapshot = message("desktopTelemetry", {
  sequence: NonNegativeInt,
  sampledAtUnixMs: NonNegativeInt,
  electronPid: PositiveInt,
  power: HostPowerSnapshot,
  speedLimitPercent: Schema.OptionFromNullOr(Schema.Number),
  electronProcesses: Schema.Array(DesktopElectronProcessMetric)
})
export type DesktopHostTelemetrySnapshot = typeof DesktopHostTelemetrySnapshot.Type

/** How a request to update the desktop program ended. */
export const DesktopUpdateRemoteOutcome = Schema.Literals(["ready-to-install", "up-to-date", "failed"])
export type DesktopUpdateRemoteOutcome = typeof DesktopUpdateRemoteOutcome.Type

/** A report with a `requestId` answers a request. One without it is news. */
export const DesktopUpdateStatusReport = message("desktopUpdateStatus", {
  requestId: Schema.optionalKey(TrimmedNonEmptyString),
  outcome: Schema.optionalKey(DesktopUpdateRemoteOutcome),
  reason: Schema.optionalKey(TrimmedNonEmptyString),
  state: DesktopUpdateStateSchema
})
export type DesktopUpdateStatusReport = typeof DesktopUpdateStatusReport.Type

/** Any message from the shell to the server. */
export const DesktopHostTelemetryMessage = Schema.Union([
  DesktopHostTelemetryHello,
  DesktopHostTelemetrySnapshot,
  DesktopUpdateStatusReport
])
export type DesktopHostTelemetryMessage = typeof DesktopHostTelemetryMessage.Type

export const DesktopTelemetrySetDiagnosticsDemand = message("setDiagnosticsDemand", {
  enabled: Schema.Boolean
})
export type DesktopTelemetrySetDiagnosticsDemand = typeof DesktopTelemetrySetDiagnosticsDemand.Type

export const DesktopTelemetrySetHostPowerIntervals = message("setHostPowerIntervals", {
  activeIntervalMs: PositiveInt,
  idleIntervalMs: PositiveInt
})
export type DesktopTelemetrySetHostPowerIntervals = typeof DesktopTelemetrySetHostPowerIntervals.Type

export const DesktopTelemetryRequestDesktopUpdate = message("requestDesktopUpdate", {
  requestId: TrimmedNonEmptyString
})
export type DesktopTelemetryRequestDesktopUpdate = typeof DesktopTelemetryRequestDesktopUpdate.Type

export const DesktopTelemetryCommitDesktopUpdate = message("commitDesktopUpdate", {
  requestId: TrimmedNonEmptyString
})
export type DesktopTelemetryCommitDesktopUpdate = typeof DesktopTelemetryCommitDesktopUpdate.Type

export const DesktopTelemetryCancelDesktopUpdate = message("cancelDesktopUpdate", {
  requestId: TrimmedNonEmptyString
})
export type DesktopTelemetryCancelDesktopUpdate = typeof DesktopTelemetryCancelDesktopUpdate.Type

/** Any message from the server to the shell. */
export const DesktopTelemetryControlMessage = Schema.Union([
  DesktopTelemetrySetDiagnosticsDemand,
  DesktopTelemetrySetHostPowerIntervals,
  DesktopTelemetryRequestDesktopUpdate,
  DesktopTelemetryCommitDesktopUpdate,
  DesktopTelemetryCancelDesktopUpdate
])
export type DesktopTelemetryControlMessage = typeof DesktopTelemetryControlMessage.Type
