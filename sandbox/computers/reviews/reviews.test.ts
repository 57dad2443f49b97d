import { expect, it, vi } from "vitest"
import { pairPhone, startTestSandbox } from "../sandbox.testing.ts"

const open = async () => {
  const { office, stop } = await startTestSandbox()
  const socket = await (await pairPhone(office)).connect()
  const ask = (method: string, given: object = {}) => socket.call<any>(`veskora.review.${method}`, given)
  const until = (runId: string, status: string) =>
    vi.waitFor(async () => {
      const detail = await ask("get", { runId })
      expect(detail.status).toBe(status)
      return detail
    }, 5000)
  return { ask, office, stop, until }
}

it("keeps the lawyer's own clause when she adopts it again, and leaves out what she rejects", async () => {
  const { ask, stop } = await open()
  const [{ runId }] = (await ask("list")).runs
  const [first, second] = (await ask("get", { runId })).findings
  const decide = ({ findingId }: { readonly findingId: string }, decision: string, text: string | null) =>
    ask("decide", { findingId, decision, rewrittenText: text })

  await decide(first, "adopted", "预付款为三成。\n余款验收后付。")
  const again = await decide(first, "adopted", null)
  expect(again.decisionNote).toBe("预付款为三成。\n余款验收后付。")
  await decide(second, "rejected", null)
  const opinion = await ask("opinion", { runId })
  expect(opinion).toMatchObject({ adopted: 1, rejected: 1, undecided: 5 })
  expect(opinion.markdown).toContain("> 预付款为三成。  \n> 余款验收后付。")
  expect(opinion.markdown).not.toContain(second.title)
  await stop()
})

it("begins anew after a failure, once however often it is asked, and says what it left out", async () => {
  const { ask, office, stop, until } = await open()
  office.faults.set({ on: ["review-fails"] })
  const source = { kind: "case_file", path: "委托代理合同.docx", projectId: "民间借贷-周砚秋" }
  const { runId: failed } = await ask("start", { source })
  await until(failed, "failed")

  office.faults.set({ on: ["review-fewer"] })
  const { runId } = await ask("retry", { runId: failed })
  expect(await ask("retry", { runId: failed })).toEqual({ runId })
  await until(runId, "awaiting_confirm")
  await ask("confirm", { runId, stance: "party_b", scale: "strict" })
  expect(await until(runId, "completed")).toMatchObject({ stance: "party_b", failedCount: 2 })
  expect((await ask("list")).runs).toHaveLength(2)
  await stop()
})
