import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import { expect, it } from "vitest"
import {
  type AttachmentUploadStates,
  createComposerAttachmentUploadQueue,
  type UploadProgress
} from "./uploadQueue"

const environmentId = EnvironmentId.make("office")

interface Running extends UploadProgress {
  readonly id: string
  readonly arrive: (isThere: boolean) => Promise<void>
  readonly fail: (message: string) => Promise<void>
}

const start = () => {
  const running: Array<Running> = []
  const told: Array<string> = []
  let states: AttachmentUploadStates = new Map()
  const queue = createComposerAttachmentUploadQueue({
    onChange: (next) => (states = next),
    onFailedAgain: (reason) => void told.push(reason),
    upload: ({ attachment: { id } }, progress) => {
      const { promise, reject, resolve } = Promise.withResolvers<boolean>()
      running.push({
        ...progress,
        id,
        arrive: (isThere) => (resolve(isThere), settled()),
        fail: (message) => (reject(new Error(message)), settled())
      })
      return promise
    }
  })
  return {
    running,
    told,
    retry: (id: string) => queue.retry(environmentId, id),
    dispose: queue.dispose,
    /** An id like "laptop:a" names another computer than the office's. */
    want: (...ids: ReadonlyArray<string>) =>
      queue.sync(
        ids.map((id) => ({
          environmentId: id.includes(":") ? EnvironmentId.make(id.split(":")[0]!) : environmentId,
          attachment: { id, type: "file", name: id, mimeType: "", sizeBytes: 1, fileUri: id }
        }))
      ),
    /** The state of each upload, in one word. */
    states: () =>
      Object.fromEntries(
        [...states].map(([key, state]) => [
          key.replace("office:", ""),
          "progress" in state ? state.progress : "reason" in state ? state.reason : state.status
        ])
      )
  }
}

it("sends three at a time, and the next as soon as one is there", async () => {
  const { running, states, want } = start()
  want("a", "b", "c", "d")
  expect(running.map(({ id }) => id)).toEqual(["a", "b", "c"])
  running[0]!.onProgress(0.57)
  running[1]!.onProcessing()
  expect(states()).toEqual({ a: 0.55, b: "processing", c: 0, d: 0 })
  await running[0]!.arrive(true)
  expect(running.at(-1)!.id).toBe("d")
  expect(states()).toEqual({ a: "ready", b: "processing", c: 0, d: 0 })
})

it("sends to one computer while another, which has fallen asleep, keeps its own waiting", () => {
  const { running, want } = start()
  want("a", "b", "c", "d", "laptop:e")
  expect(running.map(({ id }) => id)).toEqual(["a", "b", "c", "laptop:e"])
})

it("hears nothing more of one that was removed, and begins anew when it comes back", async () => {
  const { running, states, want } = start()
  want("a")
  const [first] = running
  want()
  expect([first!.signal.aborted, states()]).toEqual([true, {}])
  want("a")
  expect(running).toHaveLength(2)
  first!.onProgress(0.9)
  first!.onProcessing()
  await first!.fail("too late")
  expect(states()).toEqual({ a: 0 })
  expect(running).toHaveLength(2)
  await running[1]!.arrive(true)
  expect(states()).toEqual({ a: "ready" })
})

it("tries one that has failed again only when it is asked to, and then says why it fails", async () => {
  const { retry, running, states, told, want } = start()
  want("a")
  retry("a")
  expect(running).toHaveLength(1)
  await running[0]!.fail("电脑正忙")
  want("a", "b")
  expect(states()).toEqual({ a: "电脑正忙", b: 0 })
  expect(running.map(({ id }) => id)).toEqual(["a", "b"])
  retry("a")
  expect(running).toHaveLength(3)
  expect(states()).toEqual({ a: 0, b: 0 })
  expect(told).toEqual([])
  await running[2]!.fail("请更新电脑上的梧岚。")
  await running[1]!.fail("电脑正忙")
  expect(told).toEqual(["请更新电脑上的梧岚。"])
})

it("breaks all off at the end", async () => {
  const { dispose, running, states, want } = start()
  want("a", "b", "c", "d")
  dispose()
  expect(running.every(({ signal }) => signal.aborted)).toBe(true)
  for (const each of running) await each.arrive(true)
  want("e")
  expect([states(), running.length]).toEqual([{}, 3])
})
