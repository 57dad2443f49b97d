import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { snapshotFixture } from "@quarnix/client-runtime/state/threads/thread.testing"
import { ApprovalRequestId, ThreadId } from "@quarnix/contracts/identifiers"
import {
  ORCHESTRATION_WS_METHODS,
  OrchestrationGetSnapshotError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationShellStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import type { RuntimeMode } from "@quarnix/contracts/orchestration/turnInputs"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { expect, it, vi } from "vitest"
import { environmentShell } from "../../connection/environmentShells"
import { office } from "../../connection/runtime/connectionRuntime.testing"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { getComposerDraftSnapshot } from "../drafts/composerDrafts"
import { questionDraftPrefix } from "../drafts/draftKeys"
import { setComposerDraftText } from "../drafts/draftOperations"
import { queuedMessage, queuedTask } from "../queue/queue.testing"
import { threadOutboxManager } from "../queue/threadOutboxManager"
import { drainOutbox } from "./drainOutbox"

vi.spyOn(console, "warn").mockReturnValue()

const items = Effect.runSync(Queue.unbounded<OrchestrationShellStreamItem>())
let sequence = 0
let runtimeMode: RuntimeMode = "full-access"
const lists = (...threads: ReadonlyArray<string>) => {
  const listed = shellSnapshotFixture({ sequence: ++sequence, projects: ["case"], threads })
  const snapshot = { ...listed, threads: listed.threads.map((thread) => ({ ...thread, runtimeMode })) }
  Effect.runSync(Queue.offer(items, { kind: "snapshot", snapshot }))
  return settled()
}

const archive = shellSnapshotFixture({ projects: ["case"], threads: ["unreadable@case"] })
const connect = () =>
  office.connect(serverConfigFixture({ overrides: { providers: [] } }), {
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () => Stream.fromQueue(items),
    [ORCHESTRATION_WS_METHODS.getArchivedShellSnapshot]: () => Effect.succeed(archive),
    [ORCHESTRATION_WS_METHODS.subscribeThread]: ({ threadId }: { readonly threadId: string }) =>
      threadId === "archived"
        ? Stream.succeed({ kind: "snapshot", snapshot: snapshotFixture(1) })
        : Stream.fail(new OrchestrationGetSnapshotError({ message: "没有这个对话" }))
  })

it("all that waits for a computer goes out with the first list that comes, and nothing of it is given back", async () => {
  await threadOutboxManager.enqueue(queuedMessage("a"))
  await threadOutboxManager.enqueue(queuedTask("b"))
  drainOutbox()
  // Loads the list of conversations, as screens do that show it.
  appAtomRegistry.mount(environmentShell.stateValueAtom(office.environmentId))
  await settled()
  connect()
  await lists("thread@case", "archived@case")
  const threads = [...office.sent].map(({ command }) => command)
  await office.sent.pop()!.accept()
  const task = office.sent.pop()!
  await task.accept()
  expect([...threads, task.command]).toMatchObject([
    { type: "thread.turn.start", threadId: "thread" },
    { type: "thread.turn.start", threadId: "thread-of-b" }
  ])
  expect(shownAlerts).toEqual([])
})

it("a message that waited gives the agent no leave that was withdrawn on the computer meanwhile", async () => {
  office.lose()
  await threadOutboxManager.enqueue(queuedMessage("later"))
  connect()
  await settled()
  expect(office.sent).toEqual([])
  runtimeMode = "approval-required"
  await lists("thread@case", "archived@case")
  const { accept, command } = office.sent.pop()!
  await accept()
  expect(command).toMatchObject({ type: "thread.turn.start", runtimeMode })
})

it.each(["before", "after"])(
  "nothing is given back or moved while a computer that has just started has yet to find its cases, if the queue is read %s its list",
  async (when) => {
    const task = queuedTask(when)
    setComposerDraftText("office:thread", "半句")
    office.lose()
    if (when === "before") await threadOutboxManager.enqueue(task)
    connect()
    await settled()
    Effect.runSync(Queue.offer(items, { kind: "snapshot", snapshot: shellSnapshotFixture({ sequence }) }))
    await settled()
    if (when === "after") await threadOutboxManager.enqueue(task)
    await settled()
    expect([...office.sent, ...shownAlerts]).toEqual([])
    expect(getComposerDraftSnapshot("office:thread").text).toBe("半句")
    await lists("thread@case", "archived@case")
    // Changes of the list are gathered for a quarter of a second.
    await vi.waitFor(() => expect(office.sent).toHaveLength(1), 500)
    const { accept, command } = office.sent.pop()!
    await accept()
    expect(command).toMatchObject({ threadId: task.threadId })
  }
)

it("what was half written to a conversation that is deleted elsewhere becomes a task in its case", async () => {
  const thread = { environmentId: office.environmentId, threadId: ThreadId.make("thread") }
  setComposerDraftText("office:thread", "再查一下诉讼时效")
  setComposerDraftText(`${questionDraftPrefix(thread)}${ApprovalRequestId.make("r")}`, "七天")
  setComposerDraftText("office:archived", "归档的")
  setComposerDraftText("office:unreadable", "暂时读不到的")
  setComposerDraftText("office:steward", "给助理的")
  // This conversation does not exist yet.
  setComposerDraftText("office:thread-of-b", "接着问")
  await lists()
  await vi.waitFor(() =>
    expect(getComposerDraftSnapshot("new-task:restored-thread")).toMatchObject({
      text: "再查一下诉讼时效\n\n七天",
      project: { environmentId: "office", projectId: "case" }
    })
  )
  expect(shownAlerts).toEqual([["会话已删除", "还没发出的内容已存为新任务的草稿（case）。"]])
  const kept = ["thread", "archived", "unreadable", "steward", "thread-of-b"]
  expect(kept.map((id) => getComposerDraftSnapshot(`office:${id}`).text)).toEqual([
    "",
    "归档的",
    "暂时读不到的",
    "给助理的",
    "接着问"
  ])
})
