import * as Schema from "effect/Schema"
import { AuthSessionId, EnvironmentId, RpcClientId, ThreadId } from "../identifiers.ts"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { UtcDateTime, textUpTo } from "../schema.ts"

// How much background work a computer does depends on what its clients are looking at, and on its own power state.

/** A state that is sent as a text, not as a JSON boolean. */
export const BackgroundBooleanState = Schema.Literals(["true", "false", "unknown"])
export type BackgroundBooleanState = typeof BackgroundBooleanState.Type

export const HostPowerThermalState = Schema.Literals(["unknown", "nominal", "fair", "serious", "critical"])
export type HostPowerThermalState = typeof HostPowerThermalState.Type

/** Which sampler took the snapshot. */
export const HostPowerSource = Schema.Literals([
  "unknown",
  "node-macos-shell",
  "node-macos-native",
  "node-linux",
  "node-windows",
  "electron-main"
])
export type HostPowerSource = typeof HostPowerSource.Type

export const ClientKind = Schema.Literals(["web", "desktop-renderer", "mobile", "unknown"])
export type ClientKind = typeof ClientKind.Type

export const HostPowerSnapshot = Schema.Struct({
  source: HostPowerSource,
  /** Whether the user is away from the machine. */
  idle: BackgroundBooleanState,
  idleSeconds: Schema.NullOr(Schema.Finite),
  locked: BackgroundBooleanState,
  suspended: Schema.Boolean,
  onBattery: BackgroundBooleanState,
  lowPowerMode: BackgroundBooleanState,
  thermalState: HostPowerThermalState,
  /** True if the sampler has not looked again for some time. */
  stale: Schema.Boolean,
  updatedAt: UtcDateTime
})
export type HostPowerSnapshot = typeof HostPowerSnapshot.Type

/** Work of the computer that a client wants kept fresh. */
export const BackgroundScope = Schema.Union([
  Schema.Struct({ type: Schema.Literal("server-config") }),
  /** Without an `instanceId`, the status of all provider instances. */
  Schema.Struct({
    type: Schema.Literal("provider-status"),
    instanceId: Schema.optionalKey(ProviderInstanceId)
  }),
  Schema.Struct({ type: Schema.Literal("vcs-status"), cwd: Schema.String }),
  Schema.Struct({ type: Schema.Literal("git-refs"), cwd: Schema.String }),
  Schema.Struct({ type: Schema.Literal("diagnostics") }),
  Schema.Struct({ type: Schema.Literal("thread"), threadId: ThreadId })
])
export type BackgroundScope = typeof BackgroundScope.Type

/** A client's own lasting name for itself. */
export const ClientActivityClientId = textUpTo(128)
export type ClientActivityClientId = typeof ClientActivityClientId.Type

const Activity = {
  clientId: ClientActivityClientId,
  clientKind: ClientKind,
  visible: Schema.Boolean,
  focused: Schema.Boolean,
  recentlyInteracted: Schema.Boolean,
  appState: Schema.optionalKey(Schema.Literals(["active", "inactive", "background", "unknown"])),
  /** Power saving and battery of the client's device, not of the computer. */
  lowPowerMode: Schema.optionalKey(BackgroundBooleanState),
  batteryState: Schema.optionalKey(Schema.Literals(["unknown", "unplugged", "charging", "full"])),
  networkType: Schema.optionalKey(Schema.String),
  scopes: Schema.Array(BackgroundScope)
}

export const ClientActivityReportInput = Schema.Struct({
  environmentId: Schema.optionalKey(EnvironmentId),
  ...Activity,
  /** How long the report holds. */
  ttlMs: Schema.optionalKey(Schema.Finite),
  observedAt: UtcDateTime
})
export type ClientActivityReportInput = typeof ClientActivityReportInput.Type

/** What the computer remembers of a connection's latest report, until it lapses. */
export const ClientActivityLease = Schema.Struct({
  sessionId: AuthSessionId,
  rpcClientId: RpcClientId,
  ...Activity,
  updatedAt: UtcDateTime,
  expiresAt: UtcDateTime
})
export type ClientActivityLease = typeof ClientActivityLease.Type

export const BackgroundPolicySnapshot = Schema.Struct({
  hostPower: HostPowerSnapshot,
  leases: Schema.Array(ClientActivityLease),
  activeForegroundLeaseCount: Schema.Finite,
  activeScopeKeys: Schema.Array(Schema.String),
  /** True if work that can wait may run now. */
  shouldRunOpportunisticWork: Schema.Boolean,
  updatedAt: UtcDateTime
})
export type BackgroundPolicySnapshot = typeof BackgroundPolicySnapshot.Type
