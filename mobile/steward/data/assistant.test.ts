import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Effect from "effect/Effect"
import { afterAll, beforeAll, expect, it, vi } from "vitest"
import type { TestRelay } from "../../../sandbox/relay/relay.testing.ts"
import { startPairedPhone, until } from "../../mailbox/pairedPhone.testing"

let relay: TestRelay
let office: string
let app: Awaited<ReturnType<typeof loadApp>>
let end: () => void

const loadApp = async () => ({
  ...(await import("../../mailbox/keys/syncKeys")),
  ...(await import("../../mailbox/offlineSync")),
  ...(await import("./assistantAtom")),
  ...(await import("./assistantCommands"))
})

const shown = () => appAtomRegistry.get(app.assistantAtom(office)).answer

const cardOf = (kind: string) => shown()!.snapshot.waiting.find((card) => card.kind === kind)!

beforeAll(async () => {
  relay = await startPairedPhone()
  office = relay.office.environmentId
  app = await loadApp()
  appAtomRegistry.mount(app.assistantAtom(office))
  end = app.startOfflineSync()
  await until(() => shown() !== null && (appAtomRegistry.get(app.syncKeysAtom)?.length ?? 0) > 0)
})
afterAll(async () => {
  end()
  await relay.stop()
})

it("a decision shows what the computer made of it, and one on an old card is refused for good", async () => {
  const card = cardOf("deadline_add")
  const decide = () => app.decideAssistantCard({ environmentId: office, card, decision: "approve" })
  expect(await decide()).toEqual({ ok: true })
  expect(shown()!.snapshot.doneToday[0]).toMatchObject({ id: card.id, status: "done" })
  expect(await decide()).toEqual({ ok: false, message: expect.stringContaining("已经更新") })
  expect(shown()!.queuedIds).toEqual([])
})

it("what came of a question shows at once, also where the steward has just said how things stood before", async () => {
  relay.office.faults.set({
    calls: [{ call: "veskora.assistant.sendPrompt", as: "slow", delayMs: 200, times: 1 }]
  })
  const text = "明天有什么安排"
  const isThere = () =>
    shown()!.snapshot.messages!.some(({ content, id }) => content === text && !id.startsWith("queued-"))
  const asked = app.sendAssistantPrompt({ environmentId: office, text })
  await app.refreshAssistant(office)
  expect(isThere()).toBe(false)
  await asked
  await vi.waitUntil(isThere)
})

it("what is asked of a steward that sleeps stays shown as queued until it has it", async () => {
  await Effect.runPromise(relay.office.setAwake(false))
  const card = cardOf("evidence_gap")
  const [decided, asked] = [
    await app.decideAssistantCard({ environmentId: office, card, decision: "approve" }),
    await app.sendAssistantPrompt({ environmentId: office, text: "今天有什么急事" })
  ]
  expect([decided, asked]).toEqual([
    { ok: true, queuedOffline: true },
    { ok: true, queuedOffline: true }
  ])
  expect(shown()!.snapshot.messages?.at(-1)?.content).toBe("今天有什么急事")
  await until(() => shown()!.snapshot.messages!.at(-1)!.role === "assistant")
  expect(shown()!.snapshot.doneToday.map(({ id }) => id)).toContain(card.id)
  expect(shown()!.queuedIds).toEqual([])
})
