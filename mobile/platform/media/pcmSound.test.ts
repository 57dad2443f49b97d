import { expect, it } from "vitest"
import { createPcmSound, PCM_RATE } from "./pcmSound"

const HEADER = 44

/** A tone as a microphone gives it, in pieces that fit no other rate. */
const record = (rate: number, seconds: number, maxBytes?: number) => {
  const sound = createPcmSound(rate, maxBytes)
  const tone = Float32Array.from({ length: rate * seconds }, (_, at) =>
    Math.sin((2 * Math.PI * 440 * at) / rate)
  )
  let isFull = false
  for (let at = 0; at < tone.length && !isFull; at += 2048) isFull = !sound.add(tone.subarray(at, at + 2048))
  const wav = sound.wav()!
  return { isFull, size: wav.length, values: new Int16Array(wav.slice(HEADER).buffer) }
}

it.each([8000, 16_000, 44_100, 48_000])(
  "lasts as long, and sounds as high, from %i values a second",
  (rate) => {
    const { isFull, values } = record(rate, 2)
    expect(isFull).toBe(false)
    expect(Math.abs(values.length - 2 * PCM_RATE)).toBeLessThan(3)
    const rises = values.filter((value, at) => at > 0 && values[at - 1]! < 0 && value >= 0).length
    expect(Math.abs(rises - 880)).toBeLessThan(3)
    expect(Math.max(...values)).toBeGreaterThan(0.95 * 0x7fff)
  }
)

it("ends before the file is too large, and keeps what there is", () => {
  const { isFull, size } = record(48_000, 2, 40_000)
  expect(isFull).toBe(true)
  expect(size).toBeGreaterThan(38_000)
  expect(size).toBeLessThanOrEqual(40_000)
})
