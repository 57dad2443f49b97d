import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { OrchestrationDispatchCommandError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import type { DraftComposerAttachment } from "../attachments/draftAttachment"
import { makeThreadOutboxStorage } from "../queue/outboxFiles"
import { createThreadOutboxManager } from "../queue/outboxManager"
import { queuedMessage, queuedTask } from "../queue/queue.testing"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import { type DestinationThread, type SendingPorts, sendQueuedMessage } from "./sendQueuedMessage"

const modelSelection = { instanceId: ProviderInstanceId.make("codex"), model: "m" }
const thread: DestinationThread = {
  modelSelection,
  runtimeMode: "full-access",
  interactionMode: "default",
  updatedAt: "2026-03-02T08:00:00.000Z",
  archivedAt: null
}

const storage = makeThreadOutboxStorage(files)

beforeEach(() => files.remove("document/thread-outbox"))

/** Something that happens while the phone waits for one step of the delivery. */
type Meddling = (step: string) => void

const phone = (
  startTurn: (input: unknown) => Promise<unknown> = async () => undefined,
  config: ServerConfig | null = serverConfigFixture()
) => {
  const outbox = createThreadOutboxManager({ registry: AtomRegistry.make(), storage, warn: () => undefined })
  const steps: Array<string> = []
  const editing = new Set<string>()
  const send = (message: QueuedThreadMessage, meddle: Meddling = () => undefined, there = thread) => {
    const step = (name: string) => async () => {
      steps.push(name)
      await Promise.resolve()
      meddle(name)
    }
    const ports: SendingPorts = {
      outbox: {
        ...outbox,
        update: async (next, revision, options) => {
          const isDone = await outbox.update(next, revision, options)
          await step(next.mayHaveArrived === true ? "marked" : "uploads kept")()
          return isDone
        }
      },
      isBeingEdited: ({ messageId }) => editing.has(messageId),
      configOf: () => config,
      commands: {
        unarchive: step("unarchived"),
        updateMetadata: step("model"),
        setRuntimeMode: step("mode"),
        setInteractionMode: step("interaction"),
        startTurn: async (_, input) => {
          steps.push("turn")
          return startTurn(input)
        }
      },
      prepareTurnAttachments: async ({ attachments, keepUploads }) => {
        await step("uploaded")()
        return (await keepUploads?.(attachments)) === true ? [] : null
      }
    }
    return sendQueuedMessage(message, message.creation === undefined ? there : null, ports)
  }
  return { editing, outbox, send, steps }
}

const STEPS = ["mode", "uploaded", "uploads kept", "marked"]

it("brings the thread in line first, and notes what the computer will have before it has it", async () => {
  const { outbox, send, steps } = phone()
  const picture = { ...scan, type: "image", mimeType: "image/png", previewUri: "" } as DraftComposerAttachment
  const message = queuedMessage("a", { runtimeMode: "approval-required", attachments: [picture] })
  await outbox.enqueue(message)
  const sent = await send(message)
  expect(steps).toEqual([...STEPS, "turn"])
  expect(sent).toMatchObject({ kind: "taken", revision: outbox.revisionOf(message.messageId) })
  const after = thread.updatedAt
  expect((await storage.load()).messages).toEqual([
    {
      ...message,
      mayHaveArrived: true,
      sentAs: { text: "a", attachmentIds: ["1"], after },
      attachments: [{ ...picture, sentTo: { threadId: "thread", after } }]
    }
  ])
})

it("what was written before its conversation was archived brings that back", async () => {
  const { outbox, send, steps } = phone()
  const message = queuedMessage("a")
  await outbox.enqueue(message)
  await send(message, undefined, { ...thread, archivedAt: thread.updatedAt })
  expect(steps[0]).toBe("unarchived")
})

it.each<[string, Partial<QueuedThreadMessage>]>([
  ["model", { modelSelection: { ...modelSelection, model: "other" } }],
  ["interaction", { interactionMode: "plan" }]
])("gives the thread the %s that was chosen for the message", async (step, chosen) => {
  const { outbox, send, steps } = phone()
  const message = queuedMessage("a", chosen)
  await outbox.enqueue(message)
  await send(message)
  expect(steps).toEqual([step, ...STEPS.slice(1), "turn"])
})

it.each(STEPS)("sends nothing of a message that is changed or opened while it waits for: %s", async (at) => {
  for (const isOpened of [true, false]) {
    const { editing, outbox, send, steps } = phone()
    const message = queuedMessage("a", { runtimeMode: "approval-required" })
    await outbox.enqueue(message)
    const sent = await send(message, (step) => {
      if (step !== at) return
      if (isOpened) editing.add(message.messageId)
      else void outbox.enqueue({ ...message, text: "改过的" })
    })
    expect(sent).toEqual({ kind: "changed" })
    expect(steps).not.toContain("turn")
  }
})

it.each([
  ["a lost answer is no refusal", { _tag: "RpcClientError" }, { kind: "later" }],
  ["an answer that never came is none", { _tag: "TimeoutError" }, { kind: "later" }],
  [
    "a refusal says why",
    new OrchestrationDispatchCommandError({ message: "会话已归档" }),
    { kind: "refused", reason: "会话已归档" }
  ]
])("%s", async (_, error, sent) => {
  const { outbox, send } = phone(() => Promise.reject(error))
  const message = queuedMessage("a")
  await outbox.enqueue(message)
  expect(await send(message)).toMatchObject(sent)
})

it("a new task opens its thread in its case, with the settings that it was given", async () => {
  const startTurn = vi.fn(async () => undefined)
  const { outbox, send, steps } = phone(startTurn)
  const task = queuedTask("a", { runtimeMode: "approval-required" })
  await outbox.enqueue(task)
  expect(await send(task)).toMatchObject({ kind: "taken" })
  expect(steps).not.toContain("mode")
  expect(startTurn).toHaveBeenCalledWith(
    expect.objectContaining({
      threadId: task.threadId,
      runtimeMode: "approval-required",
      bootstrap: {
        createThread: expect.objectContaining({
          projectId: "case",
          modelSelection,
          runtimeMode: "approval-required"
        })
      }
    })
  )
})

const transfer = {
  version: 1,
  chunkBytes: 4,
  maxUploadBytes: 8,
  maxAttachmentsPerMessage: 8,
  acceptedExtensions: [".pdf"]
} as const
const scan = {
  id: "1",
  type: "file",
  name: "案卷.pdf",
  mimeType: "application/pdf",
  sizeBytes: 9,
  fileUri: "1"
}

it.each([
  ["has not said yet what it is", null, { kind: "later" }],
  ["takes no files", {}, { kind: "refused", reason: "此服务端不支持文件附件。" }],
  [
    "takes only smaller files",
    { veskoraAttachmentTransfer: transfer },
    { kind: "refused", reason: expect.stringContaining("案卷.pdf") }
  ]
])("a computer that %s is sent nothing", async (_, capabilities, sent) => {
  const config = capabilities && serverConfigFixture({ capabilities })
  const { outbox, send, steps } = phone(undefined, config)
  const message = queuedMessage("a", { attachments: [scan as DraftComposerAttachment] })
  await outbox.enqueue(message)
  expect(await send(message)).toMatchObject(sent)
  expect(steps).toEqual([])
})

it("a full disk holds up no message", async () => {
  const { outbox, send, steps } = phone()
  const message = queuedMessage("a")
  await outbox.enqueue(message)
  vi.spyOn(files, "write").mockRejectedValue(new Error("disk full"))
  expect(await send(message)).toMatchObject({ kind: "taken" })
  expect(steps.at(-1)).toBe("turn")
  vi.restoreAllMocks()
})
