import * as Schema from "effect/Schema"
import { PortSchema, PositiveInt, TrimmedNonEmptyString } from "../schema.ts"

/** With this the desktop program starts its own server. It holds a credential: not for logs or the command line. */
export const DesktopBackendBootstrap = Schema.Struct({
  mode: Schema.Literal("desktop"),
  noBrowser: Schema.Boolean,
  port: PortSchema,
  orvelHome: Schema.optionalKey(Schema.String),
  host: Schema.String,
  desktopBootstrapToken: Schema.String,
  tailscaleServeEnabled: Schema.Boolean,
  tailscaleServePort: PortSchema,
  otlpTracesUrl: Schema.optionalKey(Schema.String),
  otlpMetricsUrl: Schema.optionalKey(Schema.String),
  /** An inherited descriptor, on which the server reads what the desktop program measures. */
  desktopTelemetryFd: Schema.optionalKey(PositiveInt),
  /** An inherited descriptor, on which the server tells the desktop program what to measure. */
  desktopTelemetryControlFd: Schema.optionalKey(PositiveInt),
  resourceMonitorPath: Schema.optionalKey(TrimmedNonEmptyString)
})
export type DesktopBackendBootstrap = typeof DesktopBackendBootstrap.Type
