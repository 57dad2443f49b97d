import * as Schema from "effect/Schema"

/** An SSH host that serves an environment. */
export const DesktopSshEnvironmentTargetSchema = Schema.Struct({
  alias: Schema.String,
  hostname: Schema.String,
  username: Schema.NullOr(Schema.String),
  port: Schema.NullOr(Schema.Number)
})
export type DesktopSshEnvironmentTarget = typeof DesktopSshEnvironmentTargetSchema.Type
