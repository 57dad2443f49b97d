import { expect, it } from "vitest"
import { pairPhone, startTestSandbox } from "../../sandbox.testing.ts"

it("serves all that is untidy in the forms of the wire", async () => {
  const { all, stop } = await startTestSandbox({ practice: { untidy: true } })
  const untidy = all.slice(2)
  expect(untidy).toHaveLength(2)
  for (const computer of untidy) {
    const phone = await pairPhone(computer)
    const socket = await phone.connect()
    const { threads } = await (await phone.fetch("/api/orchestration/shell")).json()
    for (const { id } of threads) {
      const response = await phone.fetch(`/api/orchestration/threads/${encodeURIComponent(id)}`)
      expect(response.status).toBe(200)
    }
    const { cases } = await socket.call<any>("veskora.case.list")
    for (const { projectId } of cases) {
      const { actions } = await socket.call<any>("veskora.case.overview", { projectId })
      expect(actions.total).toBeGreaterThanOrEqual(actions.items.length)
      await socket.call("veskora.case.materials", { projectId })
    }
    const { events } = await socket.call<any>("veskora.workbench.snapshot")
    expect(events.length).toBeGreaterThan(0)
    expect((await socket.call<any>("veskora.assistant.snapshot")).waiting.length).toBeGreaterThan(0)
    socket.close()
  }
  await stop()
})
