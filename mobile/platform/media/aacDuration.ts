const VALUES_PER_BLOCK = 1024

/** Sample rates in hertz. The header of a frame names its rate by the place in this list. */
const RATES = [
  96_000, 88_200, 64_000, 48_000, 44_100, 32_000, 24_000, 22_050, 16_000, 12_000, 11_025, 8000, 7350
]

/** The length of an AAC recording in milliseconds. A last frame that was cut off by a sudden end doesn't count. */
export const aacDurationMs = (stream: Uint8Array): number => {
  let seconds = 0
  for (let at = 0; at + 7 <= stream.length;) {
    const byte = (index: number) => stream[at + index]!
    const rate = RATES[(byte(2) >> 2) & 15]
    const isFrame = byte(0) === 0xff && (byte(1) & 0xf6) === 0xf0 && rate !== undefined
    const length = ((byte(3) & 3) << 11) | (byte(4) << 3) | (byte(5) >> 5)
    at += length
    if (!isFrame || length < 7 || at > stream.length) break
    seconds += (((byte(6) & 3) + 1) * VALUES_PER_BLOCK) / rate
  }
  return Math.round(seconds * 1000)
}
