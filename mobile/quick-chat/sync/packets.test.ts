import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { QUICK_SYNC_MAX_PACKET_BYTES } from "@quarnix/contracts/ai/quickSyncPackets"
import { expect, it } from "vitest"
import { splitQuickSyncPackets } from "./packetSize"
import { parseQuickPacket } from "./readPacket"
import { mailboxFullRetryDelay } from "./sendPackets"

const ID = "0b0f0a52-8d2f-4c35-9d0e-2d7f2f0f7a11"
const AT = "2026-03-01T09:00:00.000Z"

const from = { role: "desktop", mailboxId: "office" } as const
const createdBy = { role: "desktop", deviceId: "office" } as const
const conversation = { id: ID, title: "定金", titleUpdatedAt: AT, createdAt: AT, createdBy }
const header = { v: 1, kind: "quick.sync", from, conversation } as const

const turn = (more: object = {}): QuickTurn => ({
  id: ID,
  conversationId: ID,
  ranOn: "desktop",
  deviceId: "office",
  user: { text: "问", createdAt: AT, attachments: [] },
  answer: { text: "答", status: "completed", completedAt: AT },
  steps: [],
  ...more
})

const answered = (text: string, more: object = {}) =>
  turn({ answer: { text, status: "completed", completedAt: AT }, ...more })

const attached = (attachment: object) =>
  turn({ user: { text: "", createdAt: AT, attachments: [{ kind: "file", name: "合同", ...attachment }] } })

const sync = (...turns: ReadonlyArray<QuickTurn>) => ({ ...header, turns })

const bytes = (packet: unknown) => Buffer.byteLength(JSON.stringify(packet))

const moved = {
  v: 1,
  kind: "quick.transfer",
  from,
  conversation: { id: ID },
  transferredAt: AT,
  project: { id: "p", title: "" }
}

it.each([
  ["a title alone", sync(), "packet"],
  ["a move", { ...moved, owner: { mailboxId: "office" } }, "packet"],
  ["null in place of what is left out", { ...moved, owner: { mailboxId: "office", label: null } }, "packet"],
  [
    "a kind of step that came later",
    sync(turn({ steps: [{ kind: "map_search", title: "查地图" }] })),
    "packet"
  ],
  ["a later version", { v: 2, kind: "quick.sync" }, "unknown"],
  ["a kind that came later", { v: 1, kind: "quick.pin" }, "unknown"],
  ["no kind", { v: 2 }, "invalid"],
  ["a list", [header], "invalid"],
  ["a turn of another conversation", sync(turn({ conversationId: ID.replace("0", "1") })), "invalid"],
  [
    "a turn that is still running",
    sync(turn({ answer: { text: "", status: "running", completedAt: AT } })),
    "invalid"
  ],
  ["a blank title", { ...sync(), conversation: { ...conversation, title: "\u3000" } }, "invalid"],
  ["no instant", { ...sync(), conversation: { ...conversation, createdAt: "March 1, 2026" } }, "invalid"],
  ["an id in capitals", { ...sync(), conversation: { ...conversation, id: ID.toUpperCase() } }, "invalid"],
  [
    "a source that is no page",
    sync(turn({ citations: [{ marker: "1", title: "a", url: "ftp://a" }] })),
    "invalid"
  ],
  ["a file without a name", sync(attached({ name: "" })), "invalid"]
])("%s", (_, packet, expected) => {
  const found = parseQuickPacket(JSON.stringify(packet))
  expect(typeof found === "string" ? found : "packet").toBe(expected)
})

const read = (value: unknown) => {
  const found = parseQuickPacket(JSON.stringify(value))
  if (typeof found === "string" || found.kind !== "quick.sync") throw new Error(String(found))
  return found
}

it("keeps as much of long texts as the phone does, and what it does not know", () => {
  const long = { ...conversation, title: "𠮷".repeat(121), pinned: true }
  const { conversation: kept, turns } = read({
    ...sync(attached({ ocrText: "𠮷".repeat(20_000) }), attached({ ocrText: "𠮷".repeat(20_001) })),
    conversation: long
  })
  expect(kept).toEqual({ ...long, title: "𠮷".repeat(120) })
  expect(turns.map(({ user }) => user.attachments[0]!.ocrText)).toEqual([
    "𠮷".repeat(20_000),
    `${"𠮷".repeat(19_980)}…（已截断）`
  ])
})

it("shortens what is too large, turn after turn, until it fits", () => {
  const packet = read(sync(answered("字".repeat(70_000)), answered("")))
  expect(bytes(packet)).toBeLessThanOrEqual(QUICK_SYNC_MAX_PACKET_BYTES)
  // No character more could have stayed.
  expect(bytes(packet)).toBeGreaterThan(QUICK_SYNC_MAX_PACKET_BYTES - 3)
  expect(packet.turns[0]!.answer.text).toMatch(/字…（内容过长，完整内容在电脑上）$/)
  expect(packet.turns[1]).toEqual(answered(""))
})

it("cuts between characters, never through one", () => {
  for (const length of [60_000, 60_001, 60_002, 60_003]) {
    const [{ answer }] = read(sync(answered("a".repeat(length) + "𠮷".repeat(40_000)))).turns as [QuickTurn]
    expect(answer.text.isWellFormed()).toBe(true)
    expect(answer.text).toMatch(/𠮷…（内容过长/)
  }
})

it("packs turns as tightly as they fit, to the byte", () => {
  const room = QUICK_SYNC_MAX_PACKET_BYTES - bytes(sync(answered(""), answered("")))
  const texts = ['"'.repeat(1000), "a".repeat(room - 2000)]
  const exact = texts.map((text) => answered(text))
  expect(splitQuickSyncPackets(header, exact)).toEqual([sync(...exact)])
  const [first, second] = [answered(texts[0]!), answered(`${texts[1]}a`)]
  expect(splitQuickSyncPackets(header, [first, second])).toEqual([sync(first), sync(second)])
  expect(splitQuickSyncPackets(header, [])).toEqual([sync()])
})

it("shortens a turn that fits into no packet: the answer, then what was recognised, then the question", () => {
  const text = "\n".repeat(100_000)
  const large = turn({
    ranOn: "phone",
    user: { text, createdAt: AT, attachments: [{ kind: "image", name: "a", ocrText: text }] },
    answer: { text: "好", status: "completed", completedAt: AT }
  })
  const [packet] = splitQuickSyncPackets(header, [large])
  expect(bytes(packet)).toBeLessThanOrEqual(QUICK_SYNC_MAX_PACKET_BYTES)
  const { answer, user } = packet!.turns[0]!
  // A short answer would only grow by the mark.
  expect(answer.text).toBe("好")
  expect(user.attachments[0]!.ocrText).toBe("…（已截断）")
  expect(user.text).toMatch(/\n…（内容过长，完整内容在手机上）$/)
  expect(large.user.text).toBe(text)
  const steps = [{ kind: "other", title: "a".repeat(200_000) }]
  expect(() => splitQuickSyncPackets(header, [turn({ steps })])).toThrow(
    "Quick turn exceeds the mailbox size limit"
  )
})

it("a mailbox that stays full is tried less and less often, and every half hour in the end", () => {
  const minutes = [1, 2, 3, 4, 5, 6, 99].map((retries) => mailboxFullRetryDelay(retries) / 60_000)
  expect(minutes).toEqual([1, 2, 4, 8, 16, 30, 30])
})
