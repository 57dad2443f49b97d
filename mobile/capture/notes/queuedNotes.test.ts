import { beforeEach, expect, it, vi } from "vitest"
import { leaveRecording } from "../../platform/media/recorder.testing"
import { files } from "../../platform/storage/files/files"
import type { QueuedCaptureNote } from "./queuedNote"

const FOLDER = "document/capture-outbox"

const note = (id: string, more: Partial<QueuedCaptureNote> = {}): QueuedCaptureNote => ({
  id,
  environmentId: null,
  projectId: null,
  projectTitle: null,
  durationMs: 5000,
  recordedAt: "2026-03-02T09:30",
  text: null,
  quiet: false,
  lastNotice: null,
  problem: null,
  accountId: "lawyer",
  mimeType: "audio/aac",
  isCutOff: false,
  refusals: {},
  ...more
})

const record = async () => {
  await files.write("document/Audio/1.aac", new Uint8Array([255, 254, 253]))
  return { path: "document/Audio/1.aac", mimeType: "audio/aac" } as const
}

/** The app as it is after a start: it knows nothing yet but what is on the disk. */
const start = async () => {
  vi.resetModules()
  vi.doMock("../../platform/storage/files/files", () => ({ files }))
  const queue = await import("./queuedNotes")
  return { ...queue, ids: () => queue.getQueuedNotes().map(({ id }) => id) }
}

beforeEach(async () => {
  for (const folder of [FOLDER, "document/capture-begun", "document/Audio"] as const)
    await files.remove(folder)
})

it("knows the notes again after a restart, with what was spoken, until a computer has them", async () => {
  const first = await start()
  await first.enqueueRecording(note("a/b"), await record())
  await first.saveQueuedNote(note("a/b", { lastNotice: "还没有装语音组件" }))

  const second = await start()
  await second.loadQueuedNotes()
  const [found] = second.getQueuedNotes()
  expect(found).toEqual(note("a/b", { lastNotice: "还没有装语音组件" }))
  expect(await second.readQueuedAudio(found!)).toBe("__79")
  await second.removeQueuedNote(found!)
  expect([second.ids(), await files.list(FOLDER)]).toEqual([[], []])
})

it("keeps what is recorded while it reads, and passes over what it cannot read", async () => {
  await files.write(`${FOLDER}/old.json`, JSON.stringify({ ...note("old"), text: "写好了", quiet: "yes" }))
  await files.write(`${FOLDER}/broken.json`, "{")
  await files.write(`${FOLDER}/silent.json`, JSON.stringify(note("silent")))
  const { enqueueRecording, getQueuedNotes, ids, loadQueuedNotes } = await start()
  const loading = loadQueuedNotes()
  await enqueueRecording(note("new"), await record())
  await loading
  expect(ids().toSorted()).toEqual(["new", "old"])
  expect(getQueuedNotes().find(({ id }) => id === "old")?.quiet).toBe(false)
  const names = (await files.list(FOLDER)).map(({ name }) => name)
  expect(names).toContain("broken.json")
  expect(names).not.toContain("silent.json")
})

it("has what was spoken also where the disk is full, and stores it once there is room", async () => {
  const { enqueueRecording, getQueuedNotes, ids, readQueuedAudio, saveQueuedNote, storeLeftNotes } =
    await start()
  const write = vi.spyOn(files, "write").mockRejectedValue(new Error("The disk is full."))
  const sound = { path: "document/Audio/1.aac", mimeType: "audio/aac" } as const
  await files.writePieces(sound.path, vi.fn().mockResolvedValueOnce(Uint8Array.of(1)).mockResolvedValue(null))
  expect(await enqueueRecording(note("a"), sound)).toBe(false)
  expect(await readQueuedAudio(getQueuedNotes()[0]!)).toBe("AQ")
  // A computer has written it down: it is not asked to do that again.
  await expect(saveQueuedNote(note("a", { text: "写好了" }))).rejects.toThrow("full")
  await expect(storeLeftNotes()).rejects.toThrow("no room")
  expect(getQueuedNotes()[0]!.text).toBe("写好了")

  write.mockRestore()
  await storeLeftNotes()
  const next = await start()
  await next.loadQueuedNotes()
  expect([ids(), next.getQueuedNotes()]).toEqual([["a"], [note("a", { text: "写好了" })]])
})

const LONGEST_MS = 300_000

it("has what was being spoken when the app ended, but for a touch by mistake", async () => {
  const { beginNote, loadQueuedNotes, getQueuedNotes } = await start()
  for (const [id, durationMs] of [
    ["touch", 700],
    ["long", 301_000],
    ["short", 1000]
  ] as const) {
    await beginNote(note(id, { durationMs: LONGEST_MS }))
    await leaveRecording(id, durationMs)
  }
  await loadQueuedNotes()
  // The lawyer is still speaking.
  expect(getQueuedNotes()).toEqual([])

  const next = await start()
  const recovered = await next.loadQueuedNotes()
  expect(new Set(next.getQueuedNotes())).toEqual(
    new Set([
      note("long", { durationMs: LONGEST_MS, isCutOff: true }),
      note("short", { durationMs: 960, isCutOff: true })
    ])
  )
  expect(recovered).toEqual(next.getQueuedNotes())
  for (const left of recovered) {
    expect(await next.readQueuedAudio(left)).not.toBe("")
    await next.removeQueuedNote(left)
  }
  expect([await (await start()).loadQueuedNotes(), await files.list("document/Audio")]).toEqual([[], []])
})

it.each(["write", "move"] as const)("has a note once when the app ends with the %s of it", async (step) => {
  const { beginNote, enqueueRecording } = await start()
  await beginNote(note("a", { durationMs: LONGEST_MS }))
  await leaveRecording("a", 5000)
  const ending = vi.spyOn(files, step).mockReturnValue(new Promise(() => undefined))
  void enqueueRecording(note("a"), { path: "document/Audio/a.aac", mimeType: "audio/aac" })
  await vi.waitFor(() => expect(ending).toHaveBeenCalled())
  ending.mockRestore()

  for (let starts = 0; starts < 2; starts++) {
    const next = await start()
    await next.loadQueuedNotes()
    expect(next.ids()).toEqual(["a"])
    expect(await next.readQueuedAudio(next.getQueuedNotes()[0]!)).not.toBe("")
  }
})
