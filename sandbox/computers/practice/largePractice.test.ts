import { expect, it } from "vitest"
import { pairPhone, startTestSandbox } from "../sandbox.testing.ts"

it("has as many cases and conversations as were asked for, none of them from the future", async () => {
  const { office, stop } = await startTestSandbox({ practice: { cases: 30, conversations: 500 } })
  const phone = await pairPhone(office)
  const socket = await phone.connect()
  const { projects, threads } = await (await phone.fetch("/api/orchestration/shell")).json()
  const archived = await socket.call<any>("orchestration.getArchivedShellSnapshot")
  // And what belongs to no case.
  expect([projects.length, threads.length + archived.threads.length]).toEqual([31, 501])
  const latest = Math.max(...threads.map(({ updatedAt }: { updatedAt: string }) => Date.parse(updatedAt)))
  expect(latest).toBeLessThan(Date.now())
  socket.close()
  await stop()
})
