/**
 * An AES-256-GCM key. What it seals is nonce, ciphertext and tag in one piece. `bound` is protected against changes, but
 * not included: to open the text, the receiver has to pass the same bytes.
 */
export interface CipherKey {
  /** Never use a nonce twice with the same key: that would reveal both texts. */
  readonly seal: (
    nonce: Uint8Array,
    plaintext: Uint8Array,
    bound?: Uint8Array
  ) => Promise<Uint8Array<ArrayBuffer>>
  /** Rejects what another key sealed, and what was changed since. */
  readonly open: (sealed: Uint8Array, bound?: Uint8Array) => Promise<Uint8Array<ArrayBuffer>>
}

/**
 * Prepares a key of 32 bytes for use. The device encrypts outside the JavaScript engine, which would take a second for a
 * long conversation and draw nothing meanwhile.
 */
export type Cipher = (key: Uint8Array) => Promise<CipherKey>

/** The length of AES-256 keys, and also of X25519 keys. */
export const KEY_BYTES = 32
export const NONCE_BYTES = 12
export const TAG_BYTES = 16
