import { expect, it } from "vitest"
import {
  CAPTURE_MAX_DURATION_MS,
  captureObstacle,
  type CaptureNeeds,
  type CaptureTarget,
  pickCaptureTarget,
  recordingLimits
} from "./captureTargets"

const target = (environmentId: string, more: Partial<CaptureTarget> = {}): CaptureTarget => ({
  environmentId,
  connected: true,
  capture: true,
  notes: true,
  voice: true,
  offlineSync: false,
  voiceLimits: null,
  ...more
})

const away = { connected: false }
const sleeping = { connected: false, offlineSync: true }

it.each<
  readonly [string, ReadonlyArray<CaptureTarget>, string | null, CaptureNeeds, expected: string | null]
>([
  ["its own computer, or none", [target("a", away), target("b")], "a", { connected: true }, null],
  ["the first that is connected", [target("a", away), target("b")], null, { voice: true }, "b"],
  ["one that is away, for later", [target("a", away)], null, { voice: true }, "a"],
  [
    "one that has a mailbox",
    [target("a", away), target("b", sleeping)],
    null,
    { connected: true, allowOfflineSync: true },
    "b"
  ],
  ["none that only has a mailbox, for speech", [target("a", sleeping)], null, { connected: true }, null],
  [
    "none that writes down speech and cannot file it",
    [target("a", { notes: false })],
    null,
    { voice: true },
    null
  ],
  [
    "one without a speech part, for what is written down",
    [target("a", { voice: false })],
    "a",
    { notes: true },
    "a"
  ]
])("goes to %s", (_, targets, environmentId, needs, expected) => {
  expect(pickCaptureTarget(targets, environmentId, needs)?.environmentId ?? null).toBe(expected)
})

const old = { capture: false, notes: false, voice: false }

it.each<readonly [string, ReadonlyArray<CaptureTarget>, string | null, obstacle: string | null]>([
  ["a computer that is there and too old", [target("a", old), target("b")], "a", "先在电脑上更新梧岚"],
  ["one that is away", [target("a", old), target("b", away)], "b", "连上电脑才能用"],
  ["any, of which only the old one is there", [target("a", old), target("b", away)], null, "连上电脑才能用"],
  ["any, of which one can", [target("a", old), target("b")], null, null]
])("what keeps a date from %s", (_, targets, environmentId, obstacle) => {
  expect(captureObstacle(targets, environmentId, { connected: true })).toBe(obstacle)
})

it("lasts as long as every computer takes that it may go to", () => {
  const limits = (maxDurationMs: number, maxAudioBytes: number) => ({
    voiceLimits: { maxDurationMs, maxAudioBytes }
  })
  const targets = [target("a", limits(600_000, 5000)), target("b", limits(60_000, 9000)), target("c")]
  expect(recordingLimits(targets, null)).toEqual({ maxDurationMs: 60_000, maxBytes: 5000 })
  expect(recordingLimits(targets, "a")).toEqual({ maxDurationMs: CAPTURE_MAX_DURATION_MS, maxBytes: 5000 })
  expect(recordingLimits(targets, "c")).toEqual({ maxDurationMs: 300_000, maxBytes: undefined })
})
