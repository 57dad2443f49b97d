import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import type { ThreadChange } from "@quarnix/client-runtime/state/threads/threadChanges"
import { CommandId, EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { afterEach, expect, it, vi } from "vitest"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { office } from "../../connection/runtime/connectionRuntime.testing"
import { threadChangesAtom } from "../../connection/threadChanges"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { idsOf } from "../../docket/thread.testing"
import { keptValues } from "../../kept/keptValues"
import { pressInAlert, shownAlerts } from "../../platform/screen/alerts.testing"
import { confirmQuestion } from "../../theme/overlays/confirmDialog"
import { hostTopToasts } from "../../theme/overlays/topToast"
import { changeThreads, updateThreadChanges } from "../changes/changeThreads"
import { leavingThreadsAtom, showLeavingThreads } from "../changes/leavingThreads"
import { sendThreadChanges } from "../changes/sendThreadChanges"
import { orderedSection } from "../order/orderedSection"
import { moveThread } from "./moveThread"
import { confirmDeleteThread, pinThread, settleThread, unsettleThread } from "./threadListActions"

// What a list shows while a computer takes its time, refuses, or is asked for more than it can.

vi.spyOn(console, "warn").mockReturnValue()

const { sent } = office

/** What the computer tells of its conversations. */
const events = Effect.runSync(Queue.unbounded<object>())
const snapshot = shellSnapshotFixture({ projects: ["p", "q"], threads: ["a@p", "b@p", "c@p"] })
const report = (id: string, change: object) => {
  const shell = { ...snapshot.threads.find((each) => each.id === id), ...change }
  Effect.runSync(Queue.offer(events, { kind: "thread-upserted", sequence: ++sequence, thread: shell }))
}
let sequence = 1

const capabilities = { threadSettlement: true, threadActiveReorder: true }
office.connect(serverConfigFixture({ capabilities }), {
  [WS_METHODS.subscribeServerConfig]: () => Stream.never,
  [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
    Stream.concat(Stream.succeed({ kind: "snapshot", snapshot }), Stream.fromQueue(events))
})

const cells = appAtomRegistry
cells.mount(environmentThreadShells.threadShellsAtom)
sendThreadChanges()
await settled()
const thread = (id: string) =>
  cells.get(environmentThreadShells.threadShellsAtom).find((shell) => shell.id === id)!
const active = () => idsOf(orderedSection("active"))
/** The next command that reaches the computer. */
const command = async () => {
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  return sent.pop()!
}
const untilAllIsShown = () => vi.waitFor(() => expect(cells.get(threadChangesAtom)).toEqual([]))

afterEach(() => {
  expect(sent).toEqual([])
  shownAlerts.length = 0
})

it("a settled row leaves its place before its computer has answered, and comes back when that refuses", async () => {
  const hide = showLeavingThreads()
  const saving = Promise.withResolvers<void>()
  vi.spyOn(keptValues, "flush").mockReturnValueOnce(saving.promise)
  const settling = settleThread(thread("a"))
  void settleThread(thread("a"))
  expect([active(), [...cells.get(leavingThreadsAtom)]]).toEqual(["a b c", ["office:a"]])
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect([active(), sent]).toEqual(["a b c", []])
  saving.resolve()
  await settling
  expect([active(), [...cells.get(leavingThreadsAtom)]]).toEqual(["b c", []])
  const { command: asked, refuse } = await command()
  expect(asked).toEqual({ type: "thread.settle", threadId: "a" })
  await refuse("no such thread")
  expect(active()).toBe("a b c")
  expect(shownAlerts).toEqual([["无法收起会话", "会话无法收起。"]])
  hide()
})

it("what was done and taken back reaches the computer in that order", async () => {
  await settleThread(thread("b"))
  const settle = await command()
  await unsettleThread(thread("b"))
  await settled()
  expect([active(), sent]).toEqual(["b a c", []])
  report("b", { settledOverride: "settled" })
  await settle.accept()
  const unsettle = await command()
  expect(unsettle.command.type).toBe("thread.unsettle")
  await unsettle.accept()
  report("b", { settledOverride: "active" })
  await untilAllIsShown()
  expect(active()).toBe("a b c")
})

it("a moved row shows at once, goes back when refused, and stays when the computer has it", async () => {
  await moveThread(thread("c"), "up")
  expect(active()).toBe("a c b")
  await (await command()).refuse("会话已锁定")
  expect([active(), shownAlerts]).toEqual(["a b c", [["无法移动会话", "会话已锁定"]]])

  // No row has a key yet, so each gets one. At every moment the computer's own order is one that the user has seen.
  await moveThread(thread("c"), "up")
  for (const id of ["b", "c", "a"]) {
    const { accept, command: asked } = await command()
    expect(asked).toMatchObject({ type: "thread.active.reorder", threadId: id })
    report(id, { activeOrderKey: (asked as unknown as { orderKey: string }).orderKey })
    await accept()
    expect(active()).toBe("a c b")
  }
  await untilAllIsShown()
  expect(active()).toBe("a c b")
})

it("what a computer cannot do is not asked of it", async () => {
  await pinThread(thread("a"))
  expect(shownAlerts[0]?.[1]).toBe("这台电脑上的梧岚暂不支持置顶，请更新服务端后再使用置顶。")
})

it("what has waited for more than a day is done only if it is still wanted", async () => {
  const renamed = (title: string) => {
    const { environmentId } = thread("b")
    const pressedAt = new Date(Date.now() - 25 * 3_600_000).toISOString()
    const old = (id: string, change: Pick<ThreadChange, "before" | "does"> & Partial<ThreadChange>) => ({
      environmentId,
      threadId: ThreadId.make(id),
      commandId: CommandId.make(`${title} ${id} ${change.does}`),
      press: `${id} ${change.does}`,
      pressedAt,
      ...change
    })
    const snooze = { does: "snooze", snoozedUntil: pressedAt, before: null } as const
    updateThreadChanges(environmentId, () => [
      old("b", { does: "updateMetadata", before: "b", title }),
      // The user is not asked about changes that are over, or that were made elsewhere, even if one of them waits for the other.
      old("b", snooze),
      old("a", snooze),
      old("a", { does: "unpin", before: true }),
      old("a", { does: "settle", before: "active" })
    ])
  }
  renamed("借款")
  await settled()
  expect([thread("b").title, sent]).toEqual(["借款", []])
  expect(shownAlerts[0]?.[1]).toBe("重命名“b”为“借款”")
  pressInAlert("不用了")
  await settled()
  expect([thread("b").title, sent]).toEqual(["b", []])

  renamed("还款")
  await settled()
  pressInAlert("照办")
  const { accept, command: asked } = await command()
  expect(asked).toMatchObject({ type: "thread.meta.update", title: "还款" })
  report("b", { title: "还款" })
  await accept()
  await untilAllIsShown()
})

it("what was done at two computers with one press waits for none that is away", async () => {
  const pressedAt = new Date().toISOString()
  const settle = (computer: string, id: string): ThreadChange => {
    const [environmentId, threadId] = [EnvironmentId.make(computer), ThreadId.make(id)]
    const commandId = CommandId.make(computer)
    return { environmentId, threadId, commandId, press: "both", pressedAt, does: "settle", before: null }
  }
  cells.set(threadChangesAtom, [settle("laptop", "x"), settle("office", "a")])
  const { accept, command: asked } = await command()
  expect(asked).toEqual({ type: "thread.settle", threadId: "a" })
  await accept()
  cells.set(threadChangesAtom, [])
})

it("a conversation that was moved counts for its new case", async () => {
  cells.mount(caseEntriesAtom)
  const counts = () =>
    cells
      .get(caseEntriesAtom)
      .map((entry) => `${entry.projectId} ${JSON.stringify(entry.threadCount)}`)
      .toSorted()
  expect(counts()).toEqual(["p 3", "q 0"])
  report("c", { projectId: "q" })
  await vi.waitFor(() => expect(thread("c").projectId).toBe("q"))
  await vi.waitFor(() => expect(counts()).toEqual(["p 2", "q 1"]))
})

it("of two conversations with one title, the user is told which is meant, and whose a late refusal is", async () => {
  const { environmentId, id: threadId } = thread("a")
  report("c", { title: "a", projectId: "q" })
  await vi.waitFor(() => expect(thread("c").title).toBe("a"))
  const asked: Array<string | undefined> = []
  const end = confirmQuestion.host((question) => void asked.push(question?.message))
  confirmDeleteThread(thread("a"))
  end()
  expect(asked).toEqual(["会话 a（p） 将被永久删除，包括其全部历史记录。"])
  const press = (minutesAgo: number) => {
    const pressedAt = new Date(Date.now() - minutesAgo * 60_000).toISOString()
    const commandId = CommandId.make(pressedAt)
    const change = { environmentId, threadId, commandId, press: pressedAt, pressedAt, before: null }
    updateThreadChanges(environmentId, () => [{ ...change, does: "settle" }])
  }
  press(25 * 60)
  await settled()
  expect(shownAlerts.at(-1)?.[1]).toBe("收起“a（p）”")
  pressInAlert("不用了")
  press(10)
  await (await command()).refuse("no such thread")
  expect(shownAlerts.at(-1)).toEqual(["无法收起会话", "“a（p）”：会话无法收起。"])
})

it("what is to wait for a computer is called saved only if it is on the disk", async () => {
  const home = EnvironmentId.make("home")
  const told: Array<string | null> = []
  const end = hostTopToasts((text) => told.push(text))
  const unpin = () => changeThreads([{ thread: { ...thread("a"), environmentId: home }, does: "unpin" }])
  await unpin()
  vi.spyOn(keptValues, "flush").mockRejectedValueOnce(new Error("The disk is full."))
  await unpin()
  expect(told).toEqual(["已保存，电脑上线后自动同步", "还没存好，请先不要关闭梧岚"])
  updateThreadChanges(home, () => [])
  end()
})
