import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { afterEach, expect, it, vi } from "vitest"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { office } from "../../connection/runtime/connectionRuntime.testing"
import { idsOf } from "../../docket/thread.testing"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { applyPendingThreadOrder } from "../order/pendingOrder"
import { pendingThreadOrderAtom, reportedSection } from "../order/pendingThreadOrder"
import { leavingThreadsAtom, showLeavingThreads } from "./leavingThreads"
import { moveThread } from "./moveThread"
import { pinThread, settleThread, snoozeThread } from "./threadListActions"

// What a list shows while a computer takes its time, refuses, or is asked for more than it can.

vi.spyOn(console, "warn").mockReturnValue()

const { sent } = office

/** What the computer tells of its conversations. */
const events = Effect.runSync(Queue.unbounded<object>())
const snapshot = shellSnapshotFixture({ projects: ["p"], threads: ["a@p", "b@p", "c@p"] })
const report = async (id: string, change: object) => {
  const shell = { ...snapshot.threads.find((each) => each.id === id), ...change }
  Effect.runSync(Queue.offer(events, { kind: "thread-upserted", sequence: ++sequence, thread: shell }))
  // Changes that come quickly one after the other are shown together.
  await vi.waitFor(() => expect(thread(id)).toMatchObject(change))
}
let sequence = 1

const capabilities = { threadSettlement: true, threadSnooze: true, threadActiveReorder: true }
office.connect(serverConfigFixture({ capabilities }), {
  [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
    Stream.concat(Stream.succeed({ kind: "snapshot", snapshot }), Stream.fromQueue(events))
})

const cells = appAtomRegistry
cells.mount(environmentThreadShells.threadShellsAtom)
await settled()
const thread = (id: string) =>
  cells.get(environmentThreadShells.threadShellsAtom).find((shell) => shell.id === id)!
const shownOrder = () =>
  applyPendingThreadOrder(reportedSection("active"), "active", cells.get(pendingThreadOrderAtom))
    .map(({ id }) => id)
    .join("")
const away = () => Object.fromEntries(cells.get(leavingThreadsAtom))

afterEach(() => {
  expect(sent).toEqual([])
  shownAlerts.length = 0
})

it("a settled row leaves before its computer has answered, and comes back when that refuses", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
  const hide = showLeavingThreads()
  const settling = settleThread(thread("a"))
  void settleThread(thread("a"))
  expect(away()).toEqual({ "office:a": "leaving" })
  vi.runAllTimers()
  vi.useRealTimers()
  await settled()
  expect(away()).toEqual({ "office:a": "gone" })
  expect(sent.map(({ command }) => command)).toEqual([{ type: "thread.settle", threadId: "a" }])
  await sent.pop()!.refuse("no such thread")
  expect([await settling, away()]).toEqual([false, {}])
  expect(shownAlerts).toEqual([["无法收起会话", "会话无法收起。"]])
  hide()
})

it("a row that has gone stands again once its computer says where", async () => {
  const snoozing = snoozeThread(thread("b"), "2099-01-01T08:00:00.000Z")
  await settled()
  await sent.pop()!.accept()
  expect([await snoozing, away()]).toEqual([true, { "office:b": "gone" }])
  await report("b", { snoozedUntil: "2099-01-01T08:00:00.000Z" })
  expect(away()).toEqual({})
  await report("b", { snoozedUntil: null })
})

it("a moved row shows at once, goes back when refused, and stays when all computers have it", async () => {
  expect(shownOrder()).toBe("abc")
  const refused = moveThread(thread("c"), "up")
  await settled()
  expect(shownOrder()).toBe("acb")
  expect(await moveThread(thread("a"), "down")).toBe(false)
  await sent.pop()!.refuse("会话已锁定")
  expect([await refused, shownOrder()]).toEqual([false, "abc"])
  expect(shownAlerts).toEqual([["无法移动会话", "会话已锁定"]])

  // None has a key yet, so each gets one. At every moment the computer's own order is one that the user has seen.
  const moving = moveThread(thread("c"), "up")
  for (const id of ["b", "c", "a"]) {
    await settled()
    const { accept, command } = sent.pop()!
    expect(command).toMatchObject({ type: "thread.active.reorder", threadId: id })
    await report(id, { activeOrderKey: (command as unknown as { orderKey: string }).orderKey })
    expect([shownOrder(), idsOf(reportedSection("active"))]).toEqual(["acb", "a c b"])
    await accept()
  }
  expect([await moving, shownOrder(), cells.get(pendingThreadOrderAtom)]).toEqual([true, "acb", null])
})

it("what a computer cannot do is not asked of it", async () => {
  expect(await pinThread(thread("a"))).toBe(false)
  expect(shownAlerts[0]?.[1]).toBe("这台电脑上的梧岚暂不支持置顶，请更新服务端后再使用置顶。")
})
