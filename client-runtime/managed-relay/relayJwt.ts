import { OpaqueFailure } from "@quarnix/contracts/schema"
import * as Clock from "effect/Clock"
import * as SecureRandom from "effect/crypto/SecureRandom"
import * as Signature from "effect/crypto/Signature"
import * as Duration from "effect/Duration"
import * as Effect from "effect/Effect"
import * as JoseError from "effect/jose/JoseError"
import * as Jwk from "effect/jose/Jwk"
import * as Jwt from "effect/jose/Jwt"
import * as Layer from "effect/Layer"
import * as Redacted from "effect/Redacted"
import * as Schema from "effect/Schema"

// Relay, cloud and computers prove messages to each other with signed tokens. Each kind names itself in its header, so
// that none can pass for another.

export const RELAY_LINK_PROOF_TYP = "orvel-env-link+jwt"
export const RELAY_MINT_REQUEST_TYP = "orvel-cloud-mint+jwt"
export const RELAY_HEALTH_REQUEST_TYP = "orvel-cloud-health+jwt"
export const RELAY_MINT_RESPONSE_TYP = "orvel-env-mint+jwt"
export const RELAY_HEALTH_RESPONSE_TYP = "orvel-env-health+jwt"
export const RELAY_ACTIVITY_PUBLISH_TYP = "orvel-env-activity+jwt"

const ALGORITHM = "EdDSA"
const CLOCK_TOLERANCE = "60 seconds"
const MAX_TOKEN_AGE = "5 minutes"

export class RelayJwtError extends Schema.TaggedError<RelayJwtError>()("RelayJwtError", {
  operation: Schema.Literals(["sign", "verify"]),
  typ: Schema.String,
  issuer: Schema.optionalKey(Schema.String),
  audience: Schema.optionalKey(Schema.String),
  cause: OpaqueFailure
}) {
  override get message() {
    return `Failed to ${this.operation} relay JWT of type "${this.typ}".`
  }

  /** A short word for logs. */
  static diagnosticCode({ cause }: RelayJwtError): string {
    const code: unknown = typeof cause === "object" && cause !== null ? Reflect.get(cause, "code") : undefined
    if (typeof code === "string" && code !== "") return code
    return (cause instanceof Error && cause.name) || "unknown"
  }
}

/** Issuers are compared letter by letter, so "https://relay/" has to become "https://relay" first. */
export const normalizeRelayIssuer = (issuer: string): string => issuer.trim().replace(/\/+$/, "")

type Claims = Readonly<Record<string, unknown>>
const Claims = Schema.Record(Schema.String, Schema.Unknown)

const signatures = Signature.layerWebCrypto.pipe(Layer.provide(SecureRandom.layerWebCrypto))

/** The actual reason in an error of the library, whose own name is the same for every failure. */
const reasonOf = (failure: unknown): unknown => (JoseError.isJoseError(failure) ? failure.reason : failure)

/** Settings hold keys on one line, with "\\n" where lines end. */
const normalizePem = (text: string) => text.replaceAll("\\n", "\n").trim()

/** What a token claims, whoever signed it. Throws for anything that is no token. */
export const decodeRelayJwt = (token: string): Claims => Effect.runSync(Jwt.decodeUnverified(token)).claims

export const signRelayJwt = (input: {
  readonly privateKey: string
  readonly payload: Claims
  readonly typ: string
}): Effect.Effect<string, RelayJwtError> =>
  Jwk.importPkcs8(Redacted.make(normalizePem(input.privateKey)), ALGORITHM).pipe(
    Effect.flatMap((key) => Jwt.sign(Claims, input.payload, key, { typ: input.typ })),
    Effect.map(Redacted.value),
    Effect.provide(signatures),
    Effect.mapError(
      (failure) => new RelayJwtError({ operation: "sign", typ: input.typ, cause: reasonOf(failure) })
    )
  )

const standingClock = (clock: Clock.Clock, now: number): Clock.Clock => ({
  ...clock,
  currentTimeMillisUnsafe: () => now,
  currentTimeMillis: Effect.succeed(now)
})

export const verifyRelayJwt = (input: {
  readonly token: string
  readonly publicKey: string
  readonly typ: string
  readonly issuer: string
  readonly audience: string
  readonly maxTokenAge?: Duration.Input
  readonly nowEpochSeconds: number
}): Effect.Effect<Claims, RelayJwtError> => {
  const { audience, issuer, typ } = input
  return Effect.gen(function* () {
    const key = yield* Jwk.importSpki(normalizePem(input.publicKey), ALGORITHM)
    const { claims } = yield* Jwt.verify(Claims, input.token, key, {
      typ,
      issuer,
      audience,
      maxTokenAge: input.maxTokenAge ?? MAX_TOKEN_AGE,
      clockTolerance: CLOCK_TOLERANCE
    })
    return claims
  }).pipe(
    Effect.updateService(Clock.Clock, (clock) => standingClock(clock, input.nowEpochSeconds * 1000)),
    Effect.provide(signatures),
    Effect.mapError(
      (failure) => new RelayJwtError({ operation: "verify", typ, issuer, audience, cause: reasonOf(failure) })
    )
  )
}
