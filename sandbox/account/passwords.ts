import { randomBytes, scrypt, timingSafeEqual } from "node:crypto"

/** About a twentieth of a second and 32 MB for each guess. */
const COST = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 1024 * 1024 }
const SALT_BYTES = 16
const HASH_BYTES = 32

const derive = (password: string, salt: Buffer): Promise<Buffer> =>
  new Promise((resolve, reject) => {
    scrypt(password.normalize("NFKC"), salt, HASH_BYTES, COST, (error, key) =>
      error ? reject(error) : resolve(key)
    )
  })

/** The only form in which a password is kept: its salt, then its hash. */
export const hashPassword = async (password: string): Promise<Uint8Array> => {
  const salt = randomBytes(SALT_BYTES)
  return Buffer.concat([salt, await derive(password, salt)])
}

/** Takes as long when there is no password to compare with, so that the time betrays nothing. */
export const isPassword = async (password: string, kept: Uint8Array | null): Promise<boolean> => {
  const record = Buffer.from(kept ?? randomBytes(SALT_BYTES + HASH_BYTES))
  const hash = await derive(password, record.subarray(0, SALT_BYTES))
  return timingSafeEqual(hash, record.subarray(SALT_BYTES))
}
