import { expect, it, vi } from "vitest"
import { getQueuedNotes } from "../../capture/notes/queuedNotes"
import { startNote, stopAndKeepNote } from "../../capture/recording/recordNote"
import { NO_CASE_CONTEXT } from "../../frame/capture/captureContext"
import { moveAppTo } from "../../platform/device/appState.testing"
import { leaveRecording, microphone } from "../../platform/media/recorder.testing"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { files } from "../../platform/storage/files/files"

const transcribe = vi.fn()
vi.mock("../../capture/notes/captureOnComputer", () => ({
  transcribeSoon: () => transcribe()
}))

const { createDictation } = await import("./dictation")

it.each([
  ["the computer fails", () => Promise.reject(new Error("socket closed")), "电脑没有把这段话写成文字"],
  ["nothing was heard", () => Promise.resolve({ text: " " }), "没听清说了什么"]
])("keeps the recording when %s", async (_, answer, problem) => {
  vi.useFakeTimers({ toFake: ["Date", "performance"] })
  transcribe.mockImplementation(answer)
  let phase = ""
  const onText = vi.fn(async () => undefined)
  const { toggle } = createDictation(({ kind }) => (phase = kind))
  const place = { environmentId: "office", projectId: "case", onText }
  toggle(place)
  await vi.waitFor(() => expect(phase).toBe("recording"))
  vi.advanceTimersByTime(90_000)
  toggle(place)
  await vi.waitFor(() => expect(phase).toBe("idle"))
  vi.useRealTimers()
  expect(onText).not.toHaveBeenCalled()
  expect(getQueuedNotes().at(-1)).toMatchObject({ problem, projectId: "case" })
  expect(shownAlerts.at(-1)?.[1]).toBe(`${problem}。录音留在「我的」里。`)
})

it("listens to nobody who leaves the app before the microphone is open, and is not put off by the system's question", async () => {
  let phase = ""
  const { toggle, watch } = createDictation(({ kind }) => (phase = kind))
  const end = watch()
  const place = { environmentId: "office", projectId: null, onText: async () => undefined }
  const { promise, resolve } = Promise.withResolvers<void>()
  const getReady = vi.spyOn(microphone, "getReady").mockReturnValue(promise)
  toggle(place)
  await vi.waitFor(() => expect(getReady).toHaveBeenCalled())
  moveAppTo("background")
  resolve()
  await vi.waitFor(async () => expect(await files.list("document/capture-begun")).toEqual([]))
  expect([microphone.openCount, phase]).toEqual([0, "idle"])

  toggle(place)
  moveAppTo("background")
  moveAppTo("active")
  await vi.waitFor(() => expect(phase).toBe("recording"))
  end()
  await vi.waitFor(() => expect(microphone.openCount).toBe(0))
})

it("does not open the microphone again when the note is stopped during which it was pressed", async () => {
  await startNote(NO_CASE_CONTEXT)
  createDictation(() => undefined).toggle({
    environmentId: "office",
    projectId: null,
    onText: async () => undefined
  })
  await vi.waitFor(() => expect(shownAlerts.at(-1)?.[1]).toMatch("正在录另一段话"))
  await stopAndKeepNote()
  expect(microphone.openCount).toBe(0)
})

it("keeps what the end of the app cuts off for the lawyer, and sends it nowhere", async () => {
  let phase = ""
  const { toggle } = createDictation(({ kind }) => (phase = kind))
  toggle({ environmentId: "office", projectId: null, onText: async () => undefined })
  await vi.waitFor(() => expect(phase).toBe("recording"))
  const [begun] = await files.list("document/capture-begun")
  await leaveRecording(begun!.name.replace(".json", ""), 4000)

  vi.resetModules()
  vi.doMock("../../platform/storage/files/files", () => ({ files }))
  const { loadQueuedNotes } = await import("../../capture/notes/queuedNotes")
  expect(await loadQueuedNotes()).toMatchObject([
    { problem: "没来得及写成文字，结尾可能不全", durationMs: 3968 }
  ])
})
