import * as Schema from "effect/Schema"
import { createHmac, randomBytes, timingSafeEqual } from "node:crypto"

/** Makes addresses that carry what they grant, and for how long. The key lasts as long as the process. */
export class SignedAddresses {
  readonly #key = randomBytes(32)

  /** One segment of a path. `expiresAt` is in milliseconds since the epoch. */
  sign(purpose: string, grant: unknown, expiresAt: number): string {
    const text = Buffer.from(JSON.stringify({ purpose, grant, expiresAt })).toString("base64url")
    return `${text}.${this.#signatureOf(text).toString("base64url")}`
  }

  /** What was signed for this purpose, while it is good. */
  read<A>(purpose: string, grant: Schema.ConstraintDecoder<A>, segment: string): A | undefined {
    const [text = "", signature = ""] = segment.split(".")
    const given = Buffer.from(signature, "base64url")
    const expected = this.#signatureOf(text)
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined
    const signed = JSON.parse(Buffer.from(text, "base64url").toString())
    if (signed.purpose !== purpose || signed.expiresAt <= Date.now()) return undefined
    return Schema.decodeUnknownSync(grant)(signed.grant)
  }

  #signatureOf(text: string): Buffer {
    return createHmac("sha256", this.#key).update(text).digest()
  }
}
