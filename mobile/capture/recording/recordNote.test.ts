import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { NO_CASE_CONTEXT } from "../../frame/capture/captureContext"
import { getCaptureState, showCaptureNews } from "../../frame/capture/captureState"
import { moveAppTo } from "../../platform/device/appState.testing"
import { microphone } from "../../platform/media/recorder.testing"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { files } from "../../platform/storage/files/files"
import { getQueuedNotes, removeQueuedNote } from "../notes/queuedNotes"
import { keepNotesOnLeaving, startNote, stopAndKeepNote, stopNote } from "./recordNote"

const phase = () => getCaptureState().phase.kind
const notice = () => getCaptureState().notice?.text

beforeEach(() => {
  shownAlerts.length = 0
  vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] })
  Object.assign(microphone, { access: "granted", getReady: async () => undefined })
})

afterEach(async () => {
  await stopAndKeepNote()
  for (const note of getQueuedNotes()) await removeQueuedNote(note)
  await files.remove("cache/Audio")
  expect(microphone.openCount).toBe(0)
  // No notice is left over for the next test.
  vi.runAllTimers()
  vi.useRealTimers()
})

/** Time for all that waits for no timer. */
const settle = async () => {
  for (let turn = 0; turn < 10; turn++) await Promise.resolve()
}

/** Presses "记一笔" while the recorder takes its time. */
const startSlowly = () => {
  const { promise, resolve } = Promise.withResolvers<void>()
  microphone.getReady = () => promise
  return { started: startNote(NO_CASE_CONTEXT), getReady: resolve }
}

it("keeps what was said, once, however the note ends, and tells whom it has cut short, also when the clock is set back meanwhile", async () => {
  for (const end of [
    stopNote,
    keepNotesOnLeaving,
    () => microphone.endByItself(),
    () => vi.advanceTimersByTime(400_000)
  ]) {
    await startNote(NO_CASE_CONTEXT)
    vi.advanceTimersByTime(5000)
    vi.setSystemTime(Date.now() - 3_600_000)
    end()
    stopNote()
    expect(phase()).toBe("idle")
    await stopAndKeepNote()
  }
  expect(getQueuedNotes().map(({ durationMs }) => durationMs)).toEqual([5000, 5000, 5000, 300_000])
  expect(new Set(getQueuedNotes().map(({ id }) => id)).size).toBe(4)
  expect(shownAlerts.map(([title]) => title)).toEqual(["录音自动停了", "录音自动停了"])
})

it.each([
  ["stopped", stopNote],
  ["left", keepNotesOnLeaving]
])("closes the microphone when it is %s before it is open", async (_, end) => {
  const { getReady, started } = startSlowly()
  await vi.waitFor(() => expect(phase()).toBe("starting"))
  // The question for the microphone is answered by now.
  await settle()
  end()
  expect(phase()).toBe("idle")
  getReady()
  await started
  expect([microphone.openCount, getQueuedNotes(), phase()]).toEqual([0, [], "idle"])
})

it("is not put off by the system's question, which lies over the app", async () => {
  moveAppTo("background")
  keepNotesOnLeaving()
  const started = startNote(NO_CASE_CONTEXT)
  keepNotesOnLeaving()
  await Promise.resolve()
  expect(phase()).toBe("starting")
  moveAppTo("active")
  await started
  expect(phase()).toBe("recording")
})

it("does not listen to who has left before the microphone was open, and comes back a minute later", async () => {
  moveAppTo("background")
  const started = startNote(NO_CASE_CONTEXT)
  await settle()
  // The time passes, and no timer runs.
  vi.setSystemTime(Date.now() + 60_000)
  moveAppTo("active")
  await started
  expect([microphone.openCount, phase()]).toEqual([0, "idle"])
})

it("tells who comes back that what she said meanwhile is not recorded, and not who had stopped before", async () => {
  /** The lawyer may be back before the note is on the disk, and a computer may file it right then. */
  const leaveFor = async (milliseconds: number) => {
    moveAppTo("background")
    const kept = keepNotesOnLeaving()
    if (milliseconds > 0) await kept
    vi.advanceTimersByTime(milliseconds)
    moveAppTo("active")
    await kept
    await settle()
    showCaptureNews("随记归进了许青棠交通事故损害赔偿", "ok")
    return notice()
  }
  for (const milliseconds of [0, 60_000]) {
    await startNote(NO_CASE_CONTEXT)
    vi.advanceTimersByTime(5000)
    expect(await leaveFor(milliseconds)).toBe("离开时录音停了，没说完请再记一条")
    vi.advanceTimersByTime(4500)
    expect(notice()).toBe("随记归进了许青棠交通事故损害赔偿")
  }
  await startNote(NO_CASE_CONTEXT)
  vi.advanceTimersByTime(5000)
  stopNote()
  expect(await leaveFor(60_000)).toBe("随记归进了许青棠交通事故损害赔偿")
})

it("begins the next note once the one before is put away", async () => {
  await startNote(NO_CASE_CONTEXT)
  vi.advanceTimersByTime(2000)
  stopNote()
  await startNote(NO_CASE_CONTEXT)
  expect([microphone.openCount, phase()]).toEqual([1, "recording"])
})

it("says why nothing is recorded without a microphone", async () => {
  microphone.getReady = () => Promise.reject(new Error("none"))
  await startNote(NO_CASE_CONTEXT)
  expect([phase(), notice()]).toEqual(["idle", "录音没开起来，稍后再试"])
})

it("leads whoever refused the microphone for good to the settings, and asks the others again", async () => {
  for (const access of ["askable", "refused"] as const) {
    microphone.access = access
    await startNote(NO_CASE_CONTEXT)
    expect(phase()).toBe("idle")
  }
  expect(shownAlerts.map(([, , buttons]) => buttons?.at(-1)?.text)).toEqual([undefined, "打开设置"])
})

it("takes a touch by mistake for none", async () => {
  await startNote(NO_CASE_CONTEXT)
  vi.advanceTimersByTime(500)
  stopNote()
  await stopAndKeepNote()
  expect([getQueuedNotes(), notice(), await files.list("cache/Audio")]).toEqual([
    [],
    "太短了，这条没记下",
    []
  ])
})

it("holds up who leaves the app while a note has found no room", async () => {
  await startNote(NO_CASE_CONTEXT)
  vi.advanceTimersByTime(5000)
  const { move } = files
  const full = vi.spyOn(files, "move").mockRejectedValue(new Error("disk full"))
  await expect(keepNotesOnLeaving()).rejects.toThrow("no room")
  full.mockImplementation(move)
  await keepNotesOnLeaving()
  full.mockRestore()
})
