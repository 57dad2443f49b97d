// Browsers record in formats that not every computer reads. What comes from the microphone is therefore kept as it is,
// with as few values as speech needs.

export const PCM_RATE = 16_000

const BYTES_PER_VALUE = 2

const HEADER_BYTES = 44

/** A file whose values are 16 bits each, on one channel. */
const wavOf = (pieces: ReadonlyArray<Int16Array>, count: number): Uint8Array => {
  const file = new Uint8Array(HEADER_BYTES + count * BYTES_PER_VALUE)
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
  view.setUint32(40, count * BYTES_PER_VALUE, true)
  let at = HEADER_BYTES
  for (const piece of pieces) {
    for (const value of piece) {
      view.setInt16(at, value, true)
      at += BYTES_PER_VALUE
    }
  }
  return file
}

const toInteger = (value: number): number => Math.round(Math.min(1, Math.max(-1, value)) * 0x7fff)

/** Sound that grows piece by piece, and comes at `rate` values a second. */
export const createPcmSound = (rate: number, maxBytes = Number.POSITIVE_INFINITY) => {
  const step = PCM_RATE / rate
  const pieces: Array<Int16Array> = []
  let count = 0
  // Of the value that is being made: how far it has come, and what it is the mean of.
  let [progress, sum, taken] = [0, 0, 0]

  return {
    /** False once nothing more fits. */
    add: (values: Float32Array): boolean => {
      const piece: Array<number> = []
      for (const value of values) {
        sum += value
        taken += 1
        progress += step
        if (progress < 1) continue
        const mean = toInteger(sum / taken)
        for (; progress >= 1; progress -= 1) piece.push(mean)
        ;[sum, taken] = [0, 0]
      }
      if (HEADER_BYTES + (count + piece.length) * BYTES_PER_VALUE > maxBytes) return false
      pieces.push(Int16Array.from(piece))
      count += piece.length
      return true
    },
    /** Null while there is nothing in it. */
    wav: (): Uint8Array | null => (count === 0 ? null : wavOf(pieces, count))
  }
}

/** How loud the loudest of these is, in decibels under the loudest there can be. */
export const decibelsOf = (values: Float32Array): number => {
  let loudest = 0
  for (const value of values) loudest = Math.max(loudest, Math.abs(value))
  return 20 * Math.log10(loudest)
}
