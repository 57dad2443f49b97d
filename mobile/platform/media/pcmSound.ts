// Browsers record in formats that not every computer reads. What comes from the microphone is therefore kept as it is,
// with as few values as speech needs.

export const PCM_RATE = 16_000

const BYTES_PER_VALUE = 2

const HEADER_BYTES = 44

/** A file whose values are 16 bits each, on one channel. Null where there are none. */
export const wavOf = (pieces: ReadonlyArray<Uint8Array>): Uint8Array | null => {
  const size = pieces.reduce((sum, { length }) => sum + length, 0)
  if (size === 0) return null
  const file = new Uint8Array(HEADER_BYTES + size)
  const view = new DataView(file.buffer)
  const write = (at: number, text: string) => file.set(new TextEncoder().encode(text), at)
  write(0, "RIFF")
  view.setUint32(4, file.length - 8, true)
  write(8, "WAVEfmt ")
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, PCM_RATE, true)
  view.setUint32(28, PCM_RATE * BYTES_PER_VALUE, true)
  view.setUint16(32, BYTES_PER_VALUE, true)
  view.setUint16(34, BYTES_PER_VALUE * 8, true)
  write(36, "data")
  view.setUint32(40, size, true)
  let at = HEADER_BYTES
  for (const piece of pieces) {
    file.set(piece, at)
    at += piece.length
  }
  return file
}

export const wavDurationMs = (bytes: number): number =>
  Math.round(((bytes - HEADER_BYTES) / BYTES_PER_VALUE / PCM_RATE) * 1000)

const toInteger = (value: number): number => Math.round(Math.min(1, Math.max(-1, value)) * 0x7fff)

/** Sound that grows piece by piece, and comes at `rate` values a second. */
export const createPcmSound = (rate: number, maxBytes = Number.POSITIVE_INFINITY) => {
  const step = PCM_RATE / rate
  const pieces: Array<Uint8Array> = []
  let size = HEADER_BYTES
  // Of the value that is being made: how far it has come, and what it is the mean of.
  let [progress, sum, taken] = [0, 0, 0]

  return {
    /** What this adds to the file. Null once nothing more fits. */
    add: (values: Float32Array): Uint8Array | null => {
      const added: Array<number> = []
      for (const value of values) {
        sum += value
        taken += 1
        progress += step
        if (progress < 1) continue
        const mean = toInteger(sum / taken)
        for (; progress >= 1; progress -= 1) added.push(mean)
        ;[sum, taken] = [0, 0]
      }
      const piece = new Uint8Array(Int16Array.from(added).buffer)
      if (size + piece.length > maxBytes) return null
      pieces.push(piece)
      size += piece.length
      return piece
    },
    wav: (): Uint8Array | null => wavOf(pieces)
  }
}

/** How loud the loudest of these is, in decibels under the loudest there can be. */
export const decibelsOf = (values: Float32Array): number => {
  let loudest = 0
  for (const value of values) loudest = Math.max(loudest, Math.abs(value))
  return 20 * Math.log10(loudest)
}
