import * as Schema from "effect/Schema"
import { EnvironmentId } from "../identifiers.ts"
import { DesktopSshEnvironmentTargetSchema } from "./sshEnvironmentTarget.ts"

/** The id of the desktop program's own server, among all that it works with. */
export const PRIMARY_LOCAL_ENVIRONMENT_ID = "primary"

export const DesktopEnvironmentBootstrapSchema = Schema.Struct({
  id: Schema.String,
  label: Schema.String,
  /** The WSL distribution in which its server runs. */
  runningDistro: Schema.optionalKey(Schema.NullOr(Schema.String)),
  httpBaseUrl: Schema.NullOr(Schema.String),
  wsBaseUrl: Schema.NullOr(Schema.String),
  bootstrapToken: Schema.optionalKey(Schema.String)
})
export type DesktopEnvironmentBootstrap = typeof DesktopEnvironmentBootstrapSchema.Type

export const DesktopSshHostSourceSchema = Schema.Literals(["ssh-config", "known-hosts"])
export type DesktopSshHostSource = typeof DesktopSshHostSourceSchema.Type

export const DesktopDiscoveredSshHostSchema = Schema.Struct({
  ...DesktopSshEnvironmentTargetSchema.fields,
  source: DesktopSshHostSourceSchema
})
export type DesktopDiscoveredSshHost = typeof DesktopDiscoveredSshHostSchema.Type

export const DesktopSshEnvironmentEnsureOptionsSchema = Schema.Struct({
  issuePairingToken: Schema.optionalKey(Schema.Boolean)
})
export type DesktopSshEnvironmentEnsureOptions = typeof DesktopSshEnvironmentEnsureOptionsSchema.Type

/** Asks that a server runs on an SSH host and can be reached from here. */
export const DesktopSshEnvironmentEnsureInputSchema = Schema.Struct({
  target: DesktopSshEnvironmentTargetSchema,
  options: Schema.optionalKey(DesktopSshEnvironmentEnsureOptionsSchema)
})
export type DesktopSshEnvironmentEnsureInput = typeof DesktopSshEnvironmentEnsureInputSchema.Type

export const DesktopSshEnvironmentBootstrapSchema = Schema.Struct({
  target: DesktopSshEnvironmentTargetSchema,
  httpBaseUrl: Schema.String,
  wsBaseUrl: Schema.String,
  pairingToken: Schema.NullOr(Schema.String),
  remotePort: Schema.optionalKey(Schema.Finite),
  /** "managed": the desktop program started the server, and may stop it. */
  remoteServerKind: Schema.optionalKey(Schema.Literals(["external", "managed"]))
})
export type DesktopSshEnvironmentBootstrap = typeof DesktopSshEnvironmentBootstrapSchema.Type

export const DesktopSshPasswordPromptCancelledType = "ssh-password-prompt-cancelled"

export const DesktopSshPasswordPromptCancelledResultSchema = Schema.Struct({
  type: Schema.Literal(DesktopSshPasswordPromptCancelledType),
  message: Schema.String
})
export type DesktopSshPasswordPromptCancelledResult =
  typeof DesktopSshPasswordPromptCancelledResultSchema.Type

export const DesktopSshEnvironmentEnsureResultSchema = Schema.Union([
  DesktopSshEnvironmentBootstrapSchema,
  DesktopSshPasswordPromptCancelledResultSchema
])
export type DesktopSshEnvironmentEnsureResult = typeof DesktopSshEnvironmentEnsureResultSchema.Type

export const DesktopSshPasswordPromptResolutionInputSchema = Schema.Struct({
  requestId: Schema.String,
  /** Null when the user cancelled. */
  password: Schema.NullOr(Schema.String)
})
export type DesktopSshPasswordPromptResolutionInput =
  typeof DesktopSshPasswordPromptResolutionInputSchema.Type

export const DesktopSshHttpBaseUrlInputSchema = Schema.Struct({ httpBaseUrl: Schema.String })
export type DesktopSshHttpBaseUrlInput = typeof DesktopSshHttpBaseUrlInputSchema.Type

export const DesktopSshBearerRequestInputSchema = Schema.Struct({
  httpBaseUrl: Schema.String,
  bearerToken: Schema.String
})
export type DesktopSshBearerRequestInput = typeof DesktopSshBearerRequestInputSchema.Type

/** Exchanges a credential such as a pairing token for a bearer token. */
export const DesktopSshBearerBootstrapInputSchema = Schema.Struct({
  httpBaseUrl: Schema.String,
  credential: Schema.String
})
export type DesktopSshBearerBootstrapInput = typeof DesktopSshBearerBootstrapInputSchema.Type

export const PersistedSavedEnvironmentRecordSchema = Schema.Struct({
  environmentId: EnvironmentId,
  label: Schema.String,
  wsBaseUrl: Schema.String,
  httpBaseUrl: Schema.String,
  createdAt: Schema.String,
  lastConnectedAt: Schema.NullOr(Schema.String),
  /** Present for a computer that is reached over SSH. */
  desktopSsh: Schema.optionalKey(DesktopSshEnvironmentTargetSchema),
  /** Present for a computer that is reached through the relay. */
  relayManaged: Schema.optionalKey(Schema.Struct({ relayUrl: Schema.String }))
})
export type PersistedSavedEnvironmentRecord = typeof PersistedSavedEnvironmentRecordSchema.Type

export const DesktopServerExposureModeSchema = Schema.Literals(["local-only", "network-accessible"])
export type DesktopServerExposureMode = typeof DesktopServerExposureModeSchema.Type

/** How others reach the desktop program's own server. */
export const DesktopServerExposureStateSchema = Schema.Struct({
  mode: DesktopServerExposureModeSchema,
  endpointUrl: Schema.NullOr(Schema.String),
  advertisedHost: Schema.NullOr(Schema.String),
  tailscaleServeEnabled: Schema.Boolean,
  tailscaleServePort: Schema.Finite
})
export type DesktopServerExposureState = typeof DesktopServerExposureStateSchema.Type

export const DesktopWslDistroSchema = Schema.Struct({
  name: Schema.String,
  isDefault: Schema.Boolean,
  version: Schema.Literals([1, 2])
})
export type DesktopWslDistro = typeof DesktopWslDistroSchema.Type

export const DesktopWslStateSchema = Schema.Struct({
  enabled: Schema.Boolean,
  distro: Schema.NullOr(Schema.String),
  available: Schema.Boolean,
  wslOnly: Schema.Boolean,
  distros: Schema.Array(DesktopWslDistroSchema),
  preflightError: Schema.NullOr(Schema.String)
})
export type DesktopWslState = typeof DesktopWslStateSchema.Type
