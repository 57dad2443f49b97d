import { createHash, randomBytes, randomInt } from "node:crypto"

/** A key that nobody guesses. Whoever holds it is let in, so it is kept only as `fingerprint`. */
export const newToken = (): string => randomBytes(32).toString("base64url")

export const fingerprint = (secret: string): Uint8Array => createHash("sha256").update(secret).digest()

export const newSmsCode = (): string => String(randomInt(1_000_000)).padStart(6, "0")

/** Capital letters and digits that cannot be taken for one another when read aloud. */
const SPOKEN = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789"

export const newInviteCode = (): string =>
  Array.from({ length: 8 }, () => SPOKEN[randomInt(SPOKEN.length)]).join("")
