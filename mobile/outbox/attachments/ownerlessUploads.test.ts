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

vi.spyOn(console, "warn").mockReturnValue()
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] }))
afterEach(() => void vi.useRealTimers())

const picture = (id: string) => ({ type: "image", id, name: "借条.png", mimeType: "image/png", sizeBytes: 1 })
const transfer = {
  version: 1,
  chunkBytes: 4,
  maxUploadBytes: 8,
  maxAttachmentsPerMessage: 8,
  acceptedExtensions: [".png"]
} as const

/** The conversations of the computer, each named after the picture that was sent to it. Null: it was deleted. */
const CONVERSATIONS: Readonly<Record<string, object | null>> = {
  message: { messages: [messageFixture("m", { role: "user", attachments: [picture("message")] })] },
  answer: {
    activities: [activityFixture("a", { payload: { attachmentsByQuestionId: { q: [picture("answer")] } } })]
  },
  without: {},
  deleted: null
}

/** Starts the app, and records which uploads the computer is asked to delete. */
const start = async () => {
  vi.resetModules()
  vi.doMock("../../platform/storage/files/files", () => ({ files }))
  const { office } = await import("../../connection/runtime/connectionRuntime.testing")
  const { releaseOwnerlessUploads, rememberUploads } = await import("./ownerlessUploads")
  const stop = releaseOwnerlessUploads()
  await settled()
  const discarded: Array<string | undefined> = []
  const client = {
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
      Stream.concat(
        Stream.succeed({ kind: "snapshot", snapshot: shellSnapshotFixture({ projects: ["case"] }) }),
        Stream.never
      ),
    [ORCHESTRATION_WS_METHODS.getArchivedShellSnapshot]: () => Effect.succeed(shellSnapshotFixture()),
    [ORCHESTRATION_WS_METHODS.subscribeThread]: ({ threadId }: { readonly threadId: ThreadId }) => {
      const thread = CONVERSATIONS[threadId]
      return thread
        ? Stream.succeed({ kind: "snapshot", snapshot: snapshotFixture(1, { thread }) })
        : Stream.fail(new OrchestrationGetSnapshotError({ message: "没有这个对话" }))
    },
    [WS_METHODS.veskoraAttachmentsDiscard]: ({ attachmentId }: { readonly attachmentId?: string }) =>
      Effect.sync(() => (discarded.push(attachmentId), {}))
  }
  return {
    discarded,
    stop,
    remember: (id: string, sentTo?: string) =>
      rememberUploads([
        {
          ...picture(id),
          type: "image",
          previewUri: "",
          uploadedAttachmentId: id,
          uploadEnvironmentId: EnvironmentId.make("office"),
          ...(sentTo && { sentTo: { threadId: ThreadId.make(sentTo) } })
        }
      ]),
    connect: async () => {
      office.connect(serverConfigFixture({ capabilities: { veskoraAttachmentTransfer: transfer } }), client)
      await settled()
    }
  }
}

it("a computer deletes what never went out, and later what no conversation shows, also after a restart", async () => {
  const first = await start()
  await first.remember("unsent")
  for (const id of Object.keys(CONVERSATIONS)) {
    await first.remember(id, id)
    // Another copy of the same record may not know that the upload was sent.
    await first.remember(id)
  }
  first.stop()

  const second = await start()
  await second.connect()
  // The other uploads may still be on their way to a conversation.
  expect(second.discarded).toEqual(["unsent"])
  await second.remember("unsent too")
  await settled()
  expect(second.discarded).toEqual(["unsent", "unsent too"])
  second.stop()

  vi.setSystemTime(Date.now() + 600_000)
  const third = await start()
  await third.connect()
  expect(third.discarded).toEqual(["without", "deleted"])
  third.stop()

  const last = await start()
  await last.connect()
  expect(last.discarded).toEqual([])
  last.stop()
})
