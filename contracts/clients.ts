import * as Schema from "effect/Schema"

/** Which kind of client app a session or a command comes from. */
export const ClientSurface = Schema.Literals(["web", "desktop", "mobile", "cli"])
export type ClientSurface = typeof ClientSurface.Type

export const ClientOs = Schema.Literals([
  "macOS",
  "Windows",
  "Linux",
  "iOS",
  "Android",
  "ChromeOS",
  "other",
  "unknown"
])
export type ClientOs = typeof ClientOs.Type

/** The kind of device in a socket address. The token exchange has other names: a "phone" is "mobile" there. */
export const ClientDeviceType = Schema.Literals(["desktop", "phone", "tablet", "unknown"])
export type ClientDeviceType = typeof ClientDeviceType.Type

/** How a browser client is served: as a hosted app, or by the computer itself. */
export const ClientWebDeployment = Schema.Literals(["hosted", "server"])
export type ClientWebDeployment = typeof ClientWebDeployment.Type

export const ClientConnectionMethod = Schema.Literals(["direct", "ssh", "relay", "unknown"])
export type ClientConnectionMethod = typeof ClientConnectionMethod.Type

/** Why a proof of possession was refused. "time_window" means that the two clocks disagree. */
export const DpopFailureReason = Schema.Literals([
  "time_window",
  "key_mismatch",
  "request_mismatch",
  "token_mismatch",
  "replay",
  "invalid_proof"
])
export type DpopFailureReason = typeof DpopFailureReason.Type
