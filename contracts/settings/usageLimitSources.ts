import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString, TrimmedString, withDefault } from "../schema.ts"

/** Any text, also the empty one. */
export const UsageLimitSourceId = Schema.String.pipe(Schema.brand("UsageLimitSourceId"))
export type UsageLimitSourceId = typeof UsageLimitSourceId.Type

export const UsageLimitSourceKind = Schema.Literal("cliproxy")
export type UsageLimitSourceKind = typeof UsageLimitSourceKind.Type

/** A program that knows how much several agent accounts have used. */
export const UsageLimitSourceConfig = Schema.Struct({
  kind: UsageLimitSourceKind,
  label: Schema.optionalKey(TrimmedNonEmptyString),
  url: TrimmedNonEmptyString,
  /** A credential. Empty where the source asks for none. */
  managementKey: withDefault(TrimmedString, ""),
  enabled: withDefault(Schema.Boolean, true)
})
export type UsageLimitSourceConfig = typeof UsageLimitSourceConfig.Type
