/**
 * A key of AES-256-GCM. What it seals is the nonce, the ciphertext and the tag, in one piece. `bound` is not part of
 * that: whoever opens it has to know it too.
 */
export interface CipherKey {
  /** A nonce serves once with each key: a second text under it would give both away. */
  readonly seal: (
    nonce: Uint8Array,
    plaintext: Uint8Array,
    bound?: Uint8Array
  ) => Promise<Uint8Array<ArrayBuffer>>
  /** Rejects what another key sealed, and what was changed since. */
  readonly open: (sealed: Uint8Array, bound?: Uint8Array) => Promise<Uint8Array<ArrayBuffer>>
}

/**
 * Makes a key of 32 bytes ready for use. The device does the work, beside the app: the phone's engine would need a
 * second for a long conversation, and show nothing meanwhile.
 */
export type Cipher = (key: Uint8Array) => Promise<CipherKey>

/** Those of X25519 are as long. */
export const KEY_BYTES = 32
export const NONCE_BYTES = 12
export const TAG_BYTES = 16
