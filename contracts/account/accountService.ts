import * as Schema from "effect/Schema"
import { withDefault } from "../schema.ts"

// The account service speaks plain JSON over HTTP. A bearer token names the caller where one is needed.

/** The phone that signs in, as its owner sees it in a list of devices. */
export const AccountDevice = Schema.Struct({
  id: Schema.String,
  label: Schema.String,
  platform: Schema.Literals(["ios", "android"])
})
export type AccountDevice = typeof AccountDevice.Type

export const AccountUser = Schema.Struct({ id: Schema.String, phone: Schema.String })
export type AccountUser = typeof AccountUser.Type

/** The answer of every way to sign in. */
export const AccountTokenResponse = Schema.Struct({
  token: Schema.String,
  tokenKind: withDefault(Schema.Literals(["device", "account"]), "account"),
  expiresAt: withDefault(Schema.NullOr(Schema.String), null),
  user: AccountUser,
  /** The service's own record of what may still be spent. */
  quota: Schema.optionalKey(Schema.Unknown)
})
export type AccountTokenResponse = typeof AccountTokenResponse.Type

export const RequestCodeResponse = Schema.Struct({
  expiresIn: Schema.Number,
  /** Seconds until another code may be asked for. */
  retryAfter: Schema.optionalKey(Schema.Number)
})
export type RequestCodeResponse = typeof RequestCodeResponse.Type

export const AccountDeviceEntry = Schema.Struct({
  ...AccountDevice.fields,
  createdAt: Schema.String,
  lastUsedAt: Schema.NullOr(Schema.String),
  expiresAt: Schema.String
})
export type AccountDeviceEntry = typeof AccountDeviceEntry.Type

export const AccountDeviceList = Schema.Struct({ devices: Schema.Array(AccountDeviceEntry) })
export type AccountDeviceList = typeof AccountDeviceList.Type

export const AccountProfileEntry = Schema.Struct({
  id: Schema.String,
  /** "preferred_name" for what the user wants to be called. */
  category: Schema.String,
  content: Schema.String,
  createdAt: Schema.String,
  updatedAt: Schema.optionalKey(Schema.NullOr(Schema.String))
})
export type AccountProfileEntry = typeof AccountProfileEntry.Type

export const AccountProfile = Schema.Struct({ entries: Schema.Array(AccountProfileEntry) })
export type AccountProfile = typeof AccountProfile.Type
