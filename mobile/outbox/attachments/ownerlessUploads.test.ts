import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import {
  activityFixture,
  messageFixture,
  snapshotFixture
} from "@quarnix/client-runtime/state/threads/thread.testing"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import {
  ORCHESTRATION_WS_METHODS,
  OrchestrationGetSnapshotError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Stream from "effect/Stream"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"

vi.mock("../../platform/screen/alerts", () => ({}))
vi.spyOn(console, "warn").mockReturnValue()
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] }))
afterEach(() => void vi.useRealTimers())

const picture = { type: "image", id: "u", name: "借条.png", mimeType: "image/png", sizeBytes: 1 }
const transfer = {
  version: 1,
  chunkBytes: 4,
  maxUploadBytes: 8,
  maxAttachmentsPerMessage: 8,
  acceptedExtensions: [".png"]
} as const

type Conversation = { readonly messages?: ReadonlyArray<object>; readonly activities?: ReadonlyArray<object> }

const EMPTY: Conversation = {}

/** The app as it starts on this phone, and what its computer deletes. */
const start = async () => {
  vi.resetModules()
  vi.doMock("../../platform/storage/files/files", () => ({ files }))
  const { officeByHand } = await import("../../connection/runtime/officeByHand.testing")
  const office = officeByHand()
  vi.doMock("../../connection/runtime/connectionRuntime", () => office.connectionRuntime)
  const { releaseOwnerlessUploads, rememberUploads } = await import("./ownerlessUploads")
  const stop = releaseOwnerlessUploads()
  await settled()
  const discarded: Array<string | undefined> = []
  const client = (conversation: () => Conversation | null) => ({
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
      Stream.concat(Stream.succeed({ kind: "snapshot", snapshot: shellSnapshotFixture() }), Stream.never),
    [ORCHESTRATION_WS_METHODS.subscribeThread]: () => {
      const thread = conversation()
      return thread === null
        ? Stream.fail(new OrchestrationGetSnapshotError({ message: "没有这个对话" }))
        : Stream.succeed({ kind: "snapshot", snapshot: snapshotFixture(1, { thread }) })
    },
    [WS_METHODS.veskoraAttachmentsDiscard]: ({ attachmentId }: { readonly attachmentId?: string }) =>
      Effect.sync(() => (discarded.push(attachmentId), {}))
  })
  return {
    discarded,
    stop,
    remember: (sentTo?: string) =>
      rememberUploads([
        {
          ...picture,
          type: "image",
          previewUri: "",
          uploadedAttachmentId: "u",
          uploadEnvironmentId: EnvironmentId.make("office"),
          ...(sentTo && { sentTo: { threadId: ThreadId.make(sentTo) } })
        }
      ]),
    /** `conversation` is what its computer shows of it by then. */
    connect: async (conversation: () => Conversation | null) => {
      office.connect(
        serverConfigFixture({ capabilities: { veskoraAttachmentTransfer: transfer } }),
        client(conversation)
      )
      await settled()
    }
  }
}

const TEN_MINUTES = 600_000

it("what never went out is deleted on its computer once that is there, also after a restart", async () => {
  const before = await start()
  await before.remember()
  before.stop()
  const { connect, discarded, remember, stop } = await start()
  await connect(() => EMPTY)
  expect(discarded).toEqual(["u"])
  await remember()
  await settled()
  expect(discarded).toEqual(["u", "u"])
  stop()
})

it.each([
  ["with a message", { messages: [messageFixture("m", { role: "user", attachments: [picture] })] }, []],
  [
    "with an answer",
    { activities: [activityFixture("a", { payload: { attachmentsByQuestionId: { q: [picture] } } })] },
    []
  ],
  ["without it", EMPTY, ["u"]],
  ["no more, because it was deleted", null, ["u"]]
])("what went out is deleted only if its conversation is there %s", async (_, conversation, deleted) => {
  const { connect, discarded, remember, stop } = await start()
  await remember("t1")
  // Another copy of the same record may not know that it went out.
  await remember()
  // It may still be on its way.
  await connect(() => EMPTY)
  expect(discarded).toEqual([])
  stop()
  vi.setSystemTime(Date.now() + TEN_MINUTES)
  const later = await start()
  await later.connect(() => conversation)
  expect(later.discarded).toEqual(deleted)
  later.stop()
  const last = await start()
  await last.connect(() => EMPTY)
  expect(last.discarded).toEqual([])
  last.stop()
})
