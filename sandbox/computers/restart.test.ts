import { beforeEach, expect, it, vi } from "vitest"
import { temporaryFolder } from "../temporaryFolder.testing.ts"
import { pairPhone, startTestSandbox } from "./sandbox.testing.ts"

/** The machine may be busy with other tests. */
const eventually = <A>(check: () => A | Promise<A>) => vi.waitFor(check, 60_000)

let folder: string
beforeEach(() => {
  folder = temporaryFolder()
})

it("is the same computer after a restart, without what was deleted, and says that its work was cut off", async () => {
  const before = await startTestSandbox({ folder })
  const phone = await pairPhone(before.office)
  const shell = async () => (await phone.fetch("/api/orchestration/shell")).json()
  const [{ id: threadId }, { id: deleted }] = (await shell()).threads
  const threadOf = async () =>
    (await phone.fetch(`/api/orchestration/threads/${encodeURIComponent(threadId)}`)).json()
  const socket = await phone.connect()
  const createdAt = new Date().toISOString()
  await socket.call("orchestration.dispatchCommand", {
    type: "thread.turn.start",
    commandId: "ask",
    threadId,
    message: { messageId: "question", role: "user", text: "建个日程", attachments: [] },
    runtimeMode: "full-access",
    interactionMode: "default",
    createdAt
  })
  const waits = async () =>
    (await shell()).threads.find(({ id }: { id: string }) => id === threadId).hasPendingApprovals
  await eventually(async () => expect(await waits()).toBe(true))
  await socket.call("orchestration.dispatchCommand", {
    type: "thread.delete",
    commandId: "delete",
    threadId: deleted
  })
  const threads = async () => (await shell()).threads.map(({ id }: { id: string }) => id)
  const left = await threads()
  await before.stop()

  const after = await startTestSandbox({ folder })
  expect([after.office.environmentId, after.office.origin]).toEqual([
    before.office.environmentId,
    before.office.origin
  ])
  expect(await threads()).toEqual(left)
  expect(left).not.toContain(deleted)
  expect(await waits()).toBe(false)
  expect((await threadOf()).thread).toMatchObject({
    latestTurn: { state: "interrupted" },
    session: { status: "interrupted", lastError: "电脑重新启动，任务已中断。" }
  })
  await after.stop()
})
