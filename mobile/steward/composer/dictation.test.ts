import { expect, it, vi } from "vitest"
import { getQueuedNotes } from "../../capture/notes/queuedNotes"
import { shownAlerts } from "../../platform/screen/alerts.testing"

const transcribe = vi.fn()
vi.mock("../../capture/notes/captureOnComputer", () => ({
  transcribeOnComputer: () => transcribe()
}))

const { createDictation } = await import("./dictation")

it.each([
  ["the computer fails", () => Promise.reject(new Error("socket closed")), "电脑没有把这段话写成文字"],
  ["nothing was heard", () => Promise.resolve({ text: " " }), "没听清说了什么"]
])("keeps the recording when %s", async (_, answer, problem) => {
  vi.useFakeTimers({ toFake: ["Date", "performance"] })
  transcribe.mockImplementation(answer)
  let phase = ""
  const onText = vi.fn()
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
