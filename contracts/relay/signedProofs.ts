import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString } from "../schema.ts"

/** A compact signed JWT. Nothing in it may be believed before its signature has been verified. */
export const SignedProof = TrimmedNonEmptyString
export type SignedProof = typeof SignedProof.Type

/** Every signed proof begins with these claims. */
export const REGISTERED_CLAIMS = {
  iss: TrimmedNonEmptyString,
  aud: TrimmedNonEmptyString,
  sub: TrimmedNonEmptyString,
  /** Unique, so that a proof seen before can be refused. */
  jti: TrimmedNonEmptyString,
  /** Seconds since the epoch. */
  iat: Schema.Int,
  exp: Schema.Int
}
