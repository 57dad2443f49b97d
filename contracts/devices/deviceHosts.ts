import * as Schema from "effect/Schema"
import { PortSchema, TrimmedNonEmptyString, textUpTo } from "../schema.ts"

export const DeviceHostId = textUpTo(128)
export type DeviceHostId = typeof DeviceHostId.Type

/** The id under which the server's own computer is a host of devices. */
export const LOCAL_DEVICE_HOST_ID = "local"

/** A computer, reached over SSH, on which devices run. */
export const SshDeviceHostConfig = Schema.Struct({
  id: DeviceHostId.check(
    Schema.isPattern(/^[a-zA-Z0-9][a-zA-Z0-9_-]*$/),
    Schema.makeFilter((id) => id !== LOCAL_DEVICE_HOST_ID || "The local host id is reserved.")
  ),
  label: TrimmedNonEmptyString,
  /** Becomes an argument of `ssh`: a leading hyphen would turn it into an option. */
  target: TrimmedNonEmptyString.check(Schema.isPattern(/^[^\s-][^\s]*$/)),
  identityFile: Schema.optionalKey(TrimmedNonEmptyString),
  port: Schema.optionalKey(PortSchema)
})
export type SshDeviceHostConfig = typeof SshDeviceHostConfig.Type

export const SshDeviceHostConfigs = Schema.Array(SshDeviceHostConfig).check(
  Schema.makeFilter(
    (hosts) => new Set(hosts.map(({ id }) => id)).size === hosts.length || "Device host ids must be unique."
  )
)
export type SshDeviceHostConfigs = typeof SshDeviceHostConfigs.Type
