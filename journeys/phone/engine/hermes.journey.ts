import { globSync, readFileSync } from "node:fs"
import { stripTypeScriptTypes } from "node:module"
import { DatabaseSync } from "node:sqlite"
import { expect, inject, onTestFinished, test, vi } from "vitest"
import type { SandboxReady } from "../../../sandbox/startSandbox.ts"
import { runInHermes } from "../../../scripts/hermes.ts"
import { waysTo } from "../../../scripts/lookRoutes.ts"
import { openConversations, pairByHand } from "../../kit/pairing.ts"
import { LINKED_ROUTES } from "../../kit/routes.ts"
import { runSandbox } from "../../kit/runSandbox.ts"
import { consoleOf } from "../../kit/sandboxConsole.ts"
import { signInAlone } from "../../kit/signingIn.ts"
import { enter, press } from "../../kit/touch.ts"
import { Phone } from "../phone.ts"
import { untilAtRest } from "../until.ts"
import { openInHermes } from "./openInHermes.ts"
import { keptOn, recordAnswers, type Recording } from "./recording.ts"

/** Signs in, asks the phone's own assistant a question, and pairs a computer. Answers with the id of that conversation. */
const setUp = async (phone: Phone, sandbox: SandboxReady): Promise<string> => {
  // Only while no computer is paired does the phone answer questions itself.
  await signInAlone(phone, sandbox)
  await phone.goto(`${sandbox.app}/chat`)
  await enter(phone, "消息", "民间借贷的利息有没有上限？")
  await press(phone, "发送")
  await phone.getByRole("button", { name: "分享消息" }).waitFor()
  const [database] = globSync(`${phone.storage.databases}/veskora-quick-*.db`)
  const conversation = new DatabaseSync(database!).prepare("SELECT id FROM quick_conversations").get()

  await phone.goto(`${sandbox.app}/connections/new`)
  await pairByHand(phone, await consoleOf(sandbox).newPairingLink(sandbox.computers[0]!))
  await openConversations(phone)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
  return String(conversation!["id"])
}

/** Words that these screens show only if the samples below are right. */
const CONTENTS: Readonly<Record<string, string>> = {
  CaseFile: "诉讼请求",
  Cases: "周砚秋诉贺临川民间借贷",
  "CaseThreads-threads": "利息能主张到哪里",
  ContractReviewFinding: "预付款比例过高",
  QuickChat: "民间借贷的利息有没有上限？",
  Thread: "月息 1% 折合年利率 12%"
}

/** Opens every screen that a link can open, one after another, and writes down all that it takes to do so again. */
const openEveryScreen = async (phone: Phone, sandbox: SandboxReady): Promise<Recording> => {
  const conversationId = await setUp(phone, sandbox)
  const { answers, heard, isWaiting } = recordAnswers()
  const kept = keptOn(phone)
  const begunAt = Date.now()
  const now = () => Date.now() - begunAt
  await phone.goto(sandbox.app)
  const atRest = () => untilAtRest(() => (isWaiting() ? {} : phone.reading()))
  await atRest()

  const screens: Array<Recording["screens"][number]> = []
  const open = async (name: string, address: string, absence = 0) => {
    const openedAt = now()
    if (absence > 0) await phone.leaveFor(absence)
    phone.followLink(address)
    await atRest()
    const reads = phone.reading()
    expect(phone.failures, name).toEqual([])
    expect(reads, name).not.toContain("这个页面出错了")
    expect(reads, name).toContain(CONTENTS[name] ?? "")
    screens.push({ name, address, absence, openedAt, readAt: now(), reads })
  }
  for (const route of LINKED_ROUTES) {
    const samples = {
      environmentId: sandbox.computers[0]!.environmentId,
      projectId: "民间借贷-周砚秋",
      threadId: "民间借贷-周砚秋-1",
      // The answers to earlier screens have named these ids.
      runId: heard("runId"),
      findingId: heard("findingId"),
      conversationId,
      scene: "interest",
      fullPath: "起诉状.md"
    }
    for (const { address, name } of waysTo(route, samples)) await open(name, address)
  }
  await open("the next day", "?tab=workbench", 24 * 3_600_000)
  return { ...kept, begunAt, service: sandbox.app, answers, screens }
}

/** A minute may pass between one reading and the other. */
const linesOf = (reading: string) => reading.replace(/刚刚|\d+(?:秒|分钟|小时)前|\d+:\d+/g, "…").split(" | ")

test.skipIf(!process.env["HERMES"])(
  "every screen opens in the phones' own engine, and reads as it does here",
  // If a screen was read here before it was complete, the two readings differ. Then all is done once more.
  { timeout: 300_000, retry: 1 },
  async () => {
    const { ready, stop } = await runSandbox()
    onTestFinished(stop)
    const phone = new Phone(inject("phoneApp"), ready.app)
    onTestFinished(phone.throwAway)
    onTestFinished(() => void vi.unstubAllGlobals().restoreAllMocks())
    const recording = await openEveryScreen(phone, ready)
    const shown = await openInHermes(inject("phoneApp"), recording)
    for (const [index, { name, reads }] of recording.screens.entries()) {
      const { reads: there, wrong } = shown[index]!
      if (wrong.length > 0) expect.soft(wrong, name).toEqual([])
      else expect.soft(linesOf(there), name).toEqual(linesOf(reads))
      // The engine has ended here: it has opened none of the later screens.
      if (there === "") break
    }
  }
)

/** What a long list does for each change, a thousand times. */
const CHANGES = `
for (const kept of [new Map(), new Set()]) {
  for (let change = 0; change < 1000; change++) {
    for (let row = 0; row < 1000; row++) kept instanceof Map ? kept.set(row, row) : kept.add(row)
    kept.clear()
    if (kept.size > 0) throw new Error("It is not empty.")
  }
}
gc()
print(HermesInternal.getInstrumentedStats().js_externalBytes)`

test.skipIf(!process.env["HERMES"])(
  "the phones' own engine does not take its memory for full after a day in front of a long list",
  async () => {
    const mended = new URL("../../../mobile/platform/device/missingInEngine.ts", import.meta.url)
    const bytes = await runInHermes(stripTypeScriptTypes(readFileSync(mended, "utf8")) + CHANGES)
    expect(Number(bytes)).toBeLessThan(1_000_000)
  }
)
