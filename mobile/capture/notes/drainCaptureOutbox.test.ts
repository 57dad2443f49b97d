import { EnvironmentRpcUnavailableError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { VeskoraCaptureError, VeskoraVoiceError } from "@quarnix/contracts/product/captureMethods"
import * as Cause from "effect/Cause"
import { RpcClientError } from "effect/rpc/RpcClientError"
import { SocketCloseError } from "effect/socket/Socket"
import { expect, it, vi } from "vitest"
import type { CaptureTarget } from "../../frame/capture/captureTargets"
import { type DrainOperations, drainCaptureOutbox } from "./drainCaptureOutbox"
import { CASE_GONE, COMPUTER_REMOVED, noteTriedAgain, type QueuedCaptureNote } from "./queuedNote"

const LOST = new RpcClientError({ reason: new SocketCloseError({ code: 1006 }) })

const note = (id: string, more: Partial<QueuedCaptureNote> = {}): QueuedCaptureNote => ({
  id,
  environmentId: "office",
  projectId: "case",
  projectTitle: "张伟案",
  durationMs: 5000,
  recordedAt: `2026-03-02T09:0${id}`,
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

const computer = (environmentId: string): CaptureTarget => ({
  environmentId,
  connected: true,
  capture: true,
  notes: true,
  voice: true,
  offlineSync: false,
  voiceLimits: null
})

/** A phone with these notes, and computers that do as they are told. */
const phoneWith = (notes: ReadonlyArray<QueuedCaptureNote>, answers: Partial<DrainOperations> = {}) => {
  const queue = new Map(notes.map((each) => [each.id, each]))
  const filed: Array<string> = []
  const said: Array<string> = []
  const operations: DrainOperations = {
    readAudio: async ({ id }) => id,
    transcribe: async (_, { audio }) => ({ text: ` 说了${audio} ` }),
    file: async (_, { projectId }) =>
      projectId === null
        ? { outcome: "pending", cardId: "card" }
        : { outcome: "filed", projectId, projectTitle: "张伟案", artifactId: "a", cardId: null },
    save: async (changed) => void queue.set(changed.id, changed),
    remove: async ({ id }) => void queue.delete(id),
    notify: (text) => said.push(text),
    ...answers
  }
  const file: DrainOperations["file"] = async (environmentId, input) => {
    const result = await operations.file(environmentId, input)
    filed.push(`${input.commandId} ${input.text} ${input.projectId}`)
    return result
  }
  const drain = (...there: ReadonlyArray<CaptureTarget>) =>
    drainCaptureOutbox(
      [...queue.values()],
      there.length > 0 ? there : [computer("office"), computer("home")],
      { ...operations, file }
    )
  return { drain, filed, queue, said }
}

const failing = (ids: string, error: unknown): Partial<DrainOperations> => ({
  transcribe: async (_, { audio }) => {
    if (ids.includes(audio)) throw error
    return { text: audio }
  }
})

it.each([
  ["the speech part is busy", new VeskoraVoiceError({ reason: "busy", message: "" })],
  ["the connection is lost", new Error("socket closed")]
])("files the others, the oldest first, when %s for one", async (_, error) => {
  const { drain, filed, queue, said } = phoneWith([note("3"), note("1"), note("2")], failing("1", error))
  await drain()
  expect(filed).toEqual(["2 2 case", "3 3 case"])
  expect([...queue.keys()]).toEqual(["1"])
  expect(said).toEqual(["随记归进了张伟案", "随记归进了张伟案"])
})

it("files what was spoken for a removed computer in its case once that is there again, and nowhere else", async () => {
  const problem = COMPUTER_REMOVED
  const { drain, filed } = phoneWith([note("1", { problem }), note("2", { environmentId: "gone", problem })])
  await drain()
  expect(filed).toEqual(["1 说了1 case"])
})

const NO_SPEECH = new VeskoraVoiceError({ reason: "component_missing", message: "还没有装语音组件" })

it("sends a recording more and more rarely to a computer that cannot write it down", async () => {
  vi.useFakeTimers()
  const sent: Array<number> = []
  const { drain } = phoneWith([note("1")], {
    transcribe: async () => {
      sent.push(minute)
      throw NO_SPEECH
    }
  })
  let minute = 0
  for (; minute <= 240; minute++) {
    await drain()
    vi.advanceTimersByTime(60_000)
  }
  vi.useRealTimers()
  expect(sent).toEqual([0, 1, 3, 7, 15, 31, 63, 123, 183])
})

it.each([
  ["goes to the next computer when the first cannot write it down", null, NO_SPEECH, ["office", "home"]],
  ["waits for the computer that was chosen for it", "office", NO_SPEECH, ["office"]],
  [
    "waits for the connection to come back",
    null,
    new EnvironmentRpcUnavailableError({ environmentId: EnvironmentId.make("office"), message: "" }),
    ["office"]
  ]
])("a note %s", async (_, environmentId, error, expected) => {
  const asked: Array<string> = []
  const { drain, filed } = phoneWith([note("1", { environmentId, projectId: null })], {
    transcribe: async (id) => {
      asked.push(id)
      if (id === "office") throw error
      return { text: "在家写下" }
    }
  })
  await drain()
  expect(asked).toEqual(expected)
  expect(filed).toEqual(expected.includes("home") ? ["1 在家写下 null"] : [])
})

it.each([
  ["has lost its connection", async () => Promise.reject(LOST)],
  ["has not answered in time", async () => Promise.reject(new Cause.TimeoutError())],
  ["had not answered when the app ended", () => new Promise<never>(() => undefined)]
])("is filed by no other computer than the one that %s and may have it", async (_, file) => {
  const asked: Array<string> = []
  const { drain } = phoneWith([note("1", { environmentId: null, projectId: null })], {
    file: (environmentId) => {
      asked.push(environmentId)
      return file()
    }
  })
  void drain()
  await expect.poll(() => asked).toEqual(["office"])
  await drain({ ...computer("office"), connected: false }, computer("home"))
  expect(asked).toEqual(["office"])
})

it("is filed by another computer where the first has refused it", async () => {
  const { drain, filed } = phoneWith([note("1", { environmentId: null, projectId: null })], {
    file: async (environmentId) => {
      if (environmentId === "office") throw new VeskoraCaptureError({ code: "busy", message: "电脑正在更新" })
      return { outcome: "pending", cardId: "card" }
    }
  })
  await drain()
  await drain({ ...computer("office"), connected: false }, computer("home"))
  expect(filed).toEqual(["1 说了1 null"])
})

it("does not wait for a computer that never answers before it turns to another", async () => {
  const { drain, filed } = phoneWith([note("1"), note("2", { environmentId: "home" })], {
    transcribe: (environmentId) =>
      environmentId === "office" ? new Promise(() => undefined) : Promise.resolve({ text: "在家说的" })
  })
  void drain()
  await expect.poll(() => filed).toEqual(["2 在家说的 case"])
})

it("a note whose case is gone goes to no other client's, until the lawyer has it tried again", async () => {
  const { drain, filed, queue, said } = phoneWith([note("1", { quiet: true })], {
    file: async (_, { projectId }) => {
      if (projectId !== null) throw new VeskoraCaptureError({ code: "not_found", message: "找不到" })
      return { outcome: "filed", projectId: "other", projectTitle: "李娜案", artifactId: "a", cardId: null }
    }
  })
  await drain()
  await drain()
  expect([filed, said]).toEqual([[], [`随记留在「我的」里：${CASE_GONE}`]])
  queue.set("1", noteTriedAgain(queue.get("1")!, true))
  await drain()
  expect([filed, queue.size, said.at(-1)]).toEqual([["1 说了1 null"], 0, "随记归进了李娜案"])
})

it("says with a note that was cut off that its end may be missing, also where it is filed", async () => {
  const { drain, filed, said } = phoneWith([note("1", { isCutOff: true })])
  await drain()
  expect(filed).toEqual(["1 说了1\n（录音结尾可能不全） case"])
  expect(said).toEqual(["随记归进了张伟案，结尾可能不全"])
})

it("says once why a note has to wait, and writes nothing down twice", async () => {
  const waiting = phoneWith([note("1")], failing("1", NO_SPEECH))
  await waiting.drain()
  await waiting.drain()
  expect([waiting.queue.size, waiting.said]).toEqual([1, ["还没有装语音组件"]])

  // The connection is lost between the two steps.
  const transcribe = vi.fn(async () => ({ text: "写好了" }))
  const file = vi.fn<DrainOperations["file"]>(async () => ({ outcome: "pending", cardId: "card" }))
  file.mockRejectedValueOnce(new Error("socket closed"))
  const written = phoneWith([note("1")], { file, transcribe })
  await written.drain()
  await written.drain()
  expect(written.filed).toEqual(["1 写好了 case"])
  expect(transcribe).toHaveBeenCalledOnce()
})

it.each([
  ["nothing was heard", { transcribe: async () => ({ text: "，。…" }) }, "没听清说了什么"],
  [
    "the recording is refused for good",
    failing("1", new VeskoraVoiceError({ reason: "too_long", message: "录音太长了" })),
    "录音太长了"
  ],
  [
    "the reason is in English",
    failing("1", new VeskoraVoiceError({ reason: "unsupported", message: "Codec is not supported" })),
    "这段录音没能写成文字"
  ],
  [
    "what was written down is refused",
    {
      file: async () => {
        throw new VeskoraCaptureError({ code: "invalid", message: "" })
      }
    },
    "电脑没收下这条随记"
  ]
])("keeps a note for the lawyer, and asks no more by itself, when %s", async (_, answers, problem) => {
  const { drain, queue, said } = phoneWith([note("1")], answers)
  await drain()
  await drain()
  expect(queue.get("1")?.problem).toBe(problem)
  expect(said).toEqual([`随记留在「我的」里：${problem}`])
})
