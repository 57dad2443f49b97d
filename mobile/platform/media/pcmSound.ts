// Browsers record in formats that not every computer reads. So the sound of the microphone is kept uncompressed, at the lowest
// sample rate that is enough for speech.

export const PCM_RATE = 16_000

const BYTES_PER_VALUE = 2

const HEADER_BYTES = 44

/** A WAV file of these samples, which have 16 bits each and one channel. Null without any samples. */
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

/** Collects sound that comes piece by piece at `rate` samples a second, and converts it to `PCM_RATE`. */
export const createPcmSound = (rate: number, maxBytes = Number.POSITIVE_INFINITY) => {
  const step = PCM_RATE / rate
  const pieces: Array<Uint8Array> = []
  let size = HEADER_BYTES
  // The next sample to write is the mean of those that it covers: how much of it is covered, their sum and their number.
  let [progress, sum, taken] = [0, 0, 0]

  return {
    /** Adds samples. Gives what they add to the file, or null once nothing more fits. */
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

/** The loudest of these samples in decibels: 0 for the loudest possible sound, negative for all others. */
export const decibelsOf = (values: Float32Array): number => {
  let loudest = 0
  for (const value of values) loudest = Math.max(loudest, Math.abs(value))
  return 20 * Math.log10(loudest)
}
