const BYTES = 384

/** Silence as a phone's recorder writes it: frames of 64 ms, each of which says how long it is. */
export const aacFrames = (count: number): Uint8Array<ArrayBuffer> => {
  const stream = new Uint8Array(count * BYTES)
  const header = [
    0xff,
    0xf1,
    0x60,
    0x40 | (BYTES >> 11),
    (BYTES >> 3) & 0xff,
    ((BYTES & 7) << 5) | 0x1f,
    0xfc
  ]
  for (let at = 0; at < stream.length; at += BYTES) stream.set(header, at)
  return stream
}

export const AAC_FRAME_MS = 64
