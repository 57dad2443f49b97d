import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Effect from "effect/Effect"
import { afterAll, beforeAll, expect, it, vi } from "vitest"
import type { TestRelay } from "../../../sandbox/relay/relay.testing.ts"
import { keptValues } from "../../kept/keptValues"
import { startPairedPhone, until } from "../../mailbox/pairedPhone.testing"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { cardName } from "../cards/keptCard"

let relay: TestRelay
let office: string
let app: Awaited<ReturnType<typeof loadApp>>
let end: () => void

type Card = ReturnType<typeof cardOf>

const isText = (value: unknown): value is string => typeof value === "string"

const loadApp = async () => ({
  ...(await import("../../mailbox/commands/callComputer")),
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
  expect(await decide()).toMatchObject({ ok: false, message: expect.stringContaining("已经更新") })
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

it("an approval that reaches a sleeping computer too late is told, and what was chosen stays until one is carried out", async () => {
  await Effect.runPromise(relay.office.setAwake(true))
  const cards = ["case_facts", "schedule_change", "fee_request"].map(cardOf)
  const [refused, wanted, twice] = cards as [Card, Card, Card]
  await until(() => app.isConnected(office))
  // The lawyer decides these cards on her tablet, so this phone does not know.
  for (const [{ id: cardId, version }, decision] of [
    [refused, "dismiss"],
    [twice, "approve"]
  ] as const) {
    const input = { commandId: `tablet ${cardId}`, cardId, version: version!, decision }
    await app.callComputer(office, "assistant.decide", input)
  }
  await Effect.runPromise(relay.office.setAwake(false))
  const chosen = () => cards.map((card) => keptValues.get(cardName(office, card), isText))
  for (const card of cards) {
    keptValues.keep(cardName(office, card), "chosen")
    const decided = await app.decideAssistantCard({ environmentId: office, card, decision: "approve" })
    expect(decided).toEqual({ ok: true, queuedOffline: true })
  }
  await until(() => shown()!.snapshot.doneToday.some(({ id }) => id === wanted.id))
  expect([chosen(), shownAlerts]).toEqual([["chosen", "chosen", "chosen"], []])

  await Effect.runPromise(relay.office.setAwake(true))
  await until(() => shownAlerts.length > 0 && chosen().filter(Boolean).length === 1)
  expect(chosen()).toEqual(["chosen", undefined, undefined])
  const why = expect.stringContaining("已经在别处点了“不用”")
  expect(shownAlerts).toEqual([["请核对一下", why, expect.anything()]])
})

it("a computer that does not know again what it took from its mailbox is not said to have refused it", async () => {
  await until(() => app.isConnected(office))
  shownAlerts.length = 0
  const [later, unwanted] = shown()!.snapshot.waiting as [Card, Card]
  await Effect.runPromise(relay.office.setAwake(false))
  for (const card of [later, unwanted]) keptValues.keep(cardName(office, card), "chosen")
  const patch = { snoozeUntil: new Date(Date.now() + 86_400_000).toISOString() }
  await app.decideAssistantCard({ environmentId: office, card: later, decision: "snooze", patch })
  await app.decideAssistantCard({ environmentId: office, card: unwanted, decision: "dismiss" })
  await until(() => shown()!.queuedIds.length === 0)
  relay.store.exec("DELETE FROM computer_documents WHERE name = 'steward-done'")
  await Effect.runPromise(relay.office.setAwake(true))
  await until(() => keptValues.get(cardName(office, unwanted), isText) === undefined)
  expect(shownAlerts).toEqual([])
  // A card that was put off comes back with its choices.
  expect(keptValues.get(cardName(office, later), isText)).toBe("chosen")
})

it("who chose otherwise on a card than was approved elsewhere is told", async () => {
  await until(() => app.isConnected(office))
  const card = cardOf("autonomy_grant")
  const { id: cardId, version } = card
  const ofTablet = { commandId: "tablet grant", cardId, version: version!, decision: "approve" } as const
  await app.callComputer(office, "assistant.decide", { ...ofTablet, patch: { scope: "global" } })
  await Effect.runPromise(relay.office.setAwake(false))
  await app.decideAssistantCard({
    environmentId: office,
    card,
    decision: "approve",
    patch: { scope: "case" }
  })
  await until(() => shown()!.queuedIds.length === 0)
  await Effect.runPromise(relay.office.setAwake(true))
  await until(() => shownAlerts.length > 0)
})

it("a question that a sleeping steward refuses is told in her words, and one that it has taken is not asked twice", async () => {
  await until(() => app.isConnected(office))
  // The lawyer sent the same text hours ago, about another case.
  await app.sendAssistantPrompt({ environmentId: office, text: "把答辩状改好" })
  await app.refreshAssistant(office)
  const { createdAt } = shown()!.snapshot.messages!.find(({ content }) => content === "把答辩状改好")!
  const before = new Date(Date.parse(createdAt) - 3 * 3_600_000).toISOString()
  relay.store.exec(`UPDATE computer_documents SET document = replace(document, '${createdAt}', '${before}')`)
  shownAlerts.length = 0
  relay.office.faults.set({ on: ["slow-clock"] })
  await Effect.runPromise(relay.office.setAwake(false))
  const [taken, refused] = ["整理一份证据目录", "把答辩状改好"]
  await app.sendAssistantPrompt({ environmentId: office, text: taken! })
  await app.sendAssistantPrompt({ environmentId: office, text: refused!, projectId: "a deleted case" })
  await until(() => shown()!.queuedIds.length === 0)
  relay.store.exec("DELETE FROM computer_documents WHERE name = 'steward-done'")
  await Effect.runPromise(relay.office.setAwake(true))
  await until(() => shownAlerts.length > 0)
  const words = expect.stringMatching(/没有这个案件[^]*把答辩状改好$/)
  expect(shownAlerts).toEqual([["没有成功", words, expect.anything()]])
  await app.refreshAssistant(office)
  const said = shown()!.snapshot.messages!.map(({ content }) => content)
  expect(said.filter((text) => text === taken || text === refused)).toEqual([refused, taken])
})
