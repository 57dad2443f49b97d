import { compareText } from "@quarnix/shared/compareText"
import { randomUUID } from "node:crypto"
import { afterAll, beforeAll, expect, it } from "vitest"
import type { PhoneSocket } from "../phone.testing.ts"
import { pairPhone, startTestSandbox, type TestSandbox } from "../sandbox.testing.ts"

let sandbox: TestSandbox
let socket: PhoneSocket

beforeAll(async () => {
  // The agent is slow enough for the tests to see that the steward thinks, also on a busy machine.
  sandbox = await startTestSandbox({ agentPaceMs: 40 })
  socket = await (await pairPhone(sandbox.office)).connect()
})
afterAll(async () => {
  socket.close()
  await sandbox.stop()
})

const snapshot = () => socket.call<any>("veskora.assistant.snapshot")
const ids = (cards: ReadonlyArray<{ readonly id: string }>) => cards.map(({ id }) => id)

it("a card is decided once, and by who has seen its latest version", async () => {
  const { waiting } = await snapshot()
  const card = waiting.find(({ kind }: { kind: string }) => kind === "deadline_add")
  const decide = (commandId: string, decision: string, version: number) =>
    socket.call<any>("veskora.assistant.decide", { commandId, cardId: card.id, decision, version })
  expect((await decide("1", "approve", card.version)).card.status).toBe("done")
  expect((await decide("1", "approve", card.version)).card.version).toBe(card.version + 1)
  await expect(decide("2", "undo", card.version)).rejects.toThrow()
  const after = await snapshot()
  expect([ids(after.waiting).includes(card.id), ids(after.doneToday)]).toEqual([false, [card.id]])
  await decide("3", "undo", card.version + 1)
  expect(ids((await snapshot()).waiting)[0]).toBe(card.id)
})

it("enters the dates that it is allowed to enter, and takes them back", async () => {
  const calendar = async () =>
    (await socket.call<any>("veskora.workbench.snapshot")).events.toSorted((a: any, b: any) =>
      compareText(a.eventId, b.eventId)
    )
  const before = await calendar()
  for (const [kind, more, startsAt] of [
    ["deadline_add", 1, ({ payload }: any) => payload.dueDate],
    // The hearing that is moved stands in the case's calendar, on the day that the card names.
    ["schedule_change", 0, ({ payload }: any) => payload.to.startsAt]
  ] as const) {
    const card = (await snapshot()).waiting.find((each: { kind: string }) => each.kind === kind)
    const decide = (decision: string, version: number) =>
      socket.call("veskora.assistant.decide", { commandId: randomUUID(), cardId: card.id, decision, version })
    await decide("approve", card.version)
    const { events } = await socket.call<any>("veskora.workbench.snapshot")
    expect(events.at(-1)).toMatchObject({ startsAt: startsAt(card), projectId: card.projectId })
    expect(events).toHaveLength(before.length + more)
    await decide("undo", card.version + 1)
    expect(await calendar()).toEqual(before)
  }
})

it.each([
  [
    "adds a to-do for what is missing",
    "evidence_gap",
    undefined,
    async () => (await socket.call<any>("veskora.workbench.snapshot")).tasks.at(-1).title,
    "年休假工资还缺休假记录"
  ],
  [
    "may do by itself what it was allowed to do",
    "autonomy_grant",
    { scope: "global" },
    async () => (await snapshot()).rules.find(({ id }: { id: string }) => id === "deadlines").tier,
    "auto"
  ]
])("%s, until that is taken back", async (_, kind, patch, present, expected) => {
  const before = await present()
  const { id: cardId, version } = (await snapshot()).waiting.find(
    (card: { kind: string }) => card.kind === kind
  )
  const decide = (decision: string, seen: number, given = {}) =>
    socket.call("veskora.assistant.decide", {
      commandId: randomUUID(),
      cardId,
      decision,
      version: seen,
      ...given
    })
  await decide("approve", version, patch && { patch })
  expect(await present()).toBe(expected)
  await decide("undo", version + 1)
  expect(await present()).toBe(before)
})

it("brings a card back at the time until which it was put off", async () => {
  const [{ id: cardId, version }] = (await snapshot()).waiting
  const patch = { snoozeUntil: new Date(Date.now() + 500).toISOString() }
  await socket.call("veskora.assistant.decide", {
    commandId: randomUUID(),
    cardId,
    decision: "snooze",
    version,
    patch
  })
  expect(ids((await snapshot()).snoozed)).toEqual([cardId])
  await expect.poll(async () => ids((await snapshot()).waiting)[0]).toBe(cardId)
  expect((await snapshot()).snoozed).toEqual([])
})

const CASE = "劳动争议-林知夏"

it.each([
  ["note_file", { projectId: CASE }, "已办：归入「林知夏与栎岸餐饮劳动争议」"],
  ["case_facts", { acceptedFactIds: ["due", "lender"] }, "已办：还款日、出借人"],
  [
    "file_triage",
    { triageProjectId: CASE, selectedActionIds: ["tell"] },
    "已办：归入「林知夏与栎岸餐饮劳动争议」；通知当事人"
  ],
  ["autonomy_grant", { scope: "case" }, "已办：只限本案"],
  ["outbound_message", { selectedVariantId: "formal" }, "已办：正式"],
  ["outbound_message", { selectedVariantId: "rude" }, null],
  ["outbound_message", undefined, null],
  ["file_triage", { triageProjectId: "gone", selectedActionIds: ["tell"] }, null],
  ["deadline_add", { scope: "case" }, null]
])("approving %s with %j is done so, or refused: %s", async (kind, patch, summary) => {
  const { waiting } = await snapshot()
  const { id: cardId, version } = waiting.find((card: { kind: string }) => card.kind === kind)
  const decide = (decision: string, seen: number, given = {}) =>
    socket.call<any>("veskora.assistant.decide", {
      commandId: randomUUID(),
      cardId,
      decision,
      version: seen,
      ...given
    })
  const approval = decide("approve", version, patch && { patch })
  if (summary === null) return expect(approval).rejects.toMatchObject([{ error: { code: "refused" } }])
  const { card } = await approval
  expect(card.result.summary).toBe(summary)
  await decide("undo", card.version)
})

it("a prompt is answered after a while, with all that it asks for", async () => {
  await socket.call("veskora.assistant.sendPrompt", { commandId: "4", text: "今天有什么发现" })
  expect((await snapshot()).conversationStatus).toBe("running")
  await expect.poll(async () => (await snapshot()).conversationStatus).toBe("idle")
  expect((await snapshot()).messages.at(-1).content).toMatch(/```veskora:brief\n[^]*```$/)

  const before = ids((await snapshot()).waiting)
  await socket.call("veskora.assistant.sendPrompt", { commandId: "5", text: "所有卡片" })
  const after = ids((await snapshot()).waiting)
  expect(after.length).toBeGreaterThan(before.length)
  expect(new Set(after).size).toBe(after.length)
})

it.each([
  ["下次开庭是哪天", null, /^下次开庭是 [-\d]+ \d\d:\d\d：许青棠交通事故损害赔偿，一审开庭。$/],
  ["还欠她多少", CASE, /^关于「林知夏与栎岸餐饮劳动争议」：标的 119,517 元，下次开庭是/],
  ["贺临川欠多少", null, /^关于「周砚秋诉贺临川民间借贷」：标的 300,000 元，最近的期限是 .+（举证期限届满）/],
  ["和贺临川的对话有几页", null, /^关于「周砚秋诉贺临川民间借贷」/],
  ["我今天要做什么", null, /^下次开庭是 .+一审开庭。\n\n最急的是/],
  ["开庭前提醒我", null, /^好的，我来办/]
])("“%s” is answered with what the computer knows, or done", async (text, projectId, expected) => {
  await socket.call("veskora.assistant.sendPrompt", { commandId: randomUUID(), text, projectId })
  await expect.poll(async () => (await snapshot()).conversationStatus).toBe("idle")
  expect((await snapshot()).messages.at(-1).content).toMatch(expected)
})
