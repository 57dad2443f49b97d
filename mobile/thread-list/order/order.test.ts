import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { describe, expect, it } from "vitest"
import { idsOf, threadOf } from "../../docket/thread.testing"
import { sortActiveThreadsByOrderKey, sortPinnedThreadsByOrderKey } from "../../docket/threadOrder"
import { generateSpreadPinOrderKeys, pinOrderKeyBetween, planPinnedReorder } from "./orderKeys"
import { createThreadMovePlanner, threadDropLifecycle, threadOrderAfterMove } from "./threadMoves"

describe("a key between two others", () => {
  it.each([
    [null, null, "n"],
    [null, "b", "an"],
    [null, "ab", "aan"],
    ["n", null, "u"],
    ["z", null, "zn"],
    ["b", "c", "bn"],
    ["b", "d", "c"],
    ["az", "b", "azn"],
    ["n", "nb", "nan"],
    ["gn", "nb", "k"],
    ["c", "b", null],
    ["b", "b", null],
    ["a", null, null],
    ["b", "ba", null],
    ["B", null, null]
  ])("%s, %s: %s", (lower, upper, key) => {
    expect(pinOrderKeyBetween(lower, upper)).toBe(key)
  })

  it("is found however often one goes between the same two", () => {
    let [lower, upper] = ["b", "c"]
    for (let turn = 0; turn < 200; turn++) {
      const key = pinOrderKeyBetween(lower, upper)!
      expect(lower < key && key < upper && !key.endsWith("a")).toBe(true)
      if (turn % 3 === 0) lower = key
      else upper = key
    }
  })
})

it("spreads keys evenly, and none ends in a zero", () => {
  expect(generateSpreadPinOrderKeys(5)).toEqual(["ej", "ir", "nb", "rj", "vr"])
  for (const count of [336, 337]) {
    const keys = generateSpreadPinOrderKeys(count)
    expect(keys).toEqual([...new Set(keys)].toSorted())
    expect(keys.filter((key) => key.endsWith("a") || key.length !== (count === 336 ? 2 : 3))).toEqual([])
  }
})

it.each([
  ["one key, where both neighbours have theirs", "a:b m: c:d", "m", "m=c"],
  ["not one that a row elsewhere has", "a:b m: c:d", "m", "m=cn", { elsewhere: "c" }],
  ["all keys, where a neighbour has none", "a:gn m: c:", "m", "m=nb c=tn"],
  ["the first of all", "m:", "m", "m=u", { elsewhere: "n" }]
])("a move needs %s", (_, rows, movedId, expected, others: Record<string, string> = {}) => {
  const keys = rows.split(" ").map((row) => row.split(":") as [string, string])
  const updates = planPinnedReorder({
    orderedIds: keys.map(([id]) => id),
    keysById: new Map([...keys, ...Object.entries(others)].map(([id, key]) => [id, key || null])),
    movedId
  })
  expect(updates.map(({ id, orderKey }) => `${id}=${orderKey}`).join(" ")).toBe(expected)
})

it("stands new conversations above those with a place, and new pins below", () => {
  const threads = [
    threadOf("second", { pinOrderKey: "n", activeOrderKey: "n" }),
    threadOf("old"),
    threadOf("first", { pinOrderKey: "b", activeOrderKey: "b" }),
    threadOf("new", { createdAt: "2026-03-01T10:00:00.000Z" }),
    threadOf("back", { unsettledAt: "2026-04-01T10:00:00.000Z" })
  ]
  expect(idsOf(sortPinnedThreadsByOrderKey(threads))).toBe("first second new back old")
  expect(idsOf(sortActiveThreadsByOrderKey(threads))).toBe("back new old first second")
})

const beside = (targetId: string | null, placement: "before" | "after") =>
  ({ section: "active", targetId, placement }) as const

it.each([
  ["b", "up", "bac"],
  ["a", "up", undefined],
  ["c", "down", undefined],
  ["a", beside("b", "before"), undefined],
  ["a", beside("c", "after"), "bca"],
  ["x", beside("b", "before"), "axbc"],
  ["x", beside(null, "after"), "abcx"],
  ["x", "up", undefined],
  ["a", beside("gone", "before"), undefined]
] as const)("%s goes %o: %s", (moved, move, expected) => {
  expect(threadOrderAfterMove(["a", "b", "c"], moved, move)?.join("")).toBe(expected)
})

it("moves nothing where a computer without an order would need a new key", () => {
  const ordered = [threadOf("a", { pinOrderKey: "n" }), threadOf("b@home"), threadOf("c")]
  const plan = (computers: ReadonlyArray<string>) =>
    createThreadMovePlanner({
      ordered,
      allThreads: ordered,
      section: "pinned",
      reorderableEnvironmentIds: new Set(computers.map((id) => EnvironmentId.make(id)))
    })("office:c", "up")
  expect(plan(["office"])).toBeNull()
  expect(plan(["office", "home"])).toHaveLength(3)
})

it("a drop among the active ends all that keeps a conversation from there", () => {
  const thread = threadOf("a", {
    pinnedAt: "2026-01-01T10:00:00.000Z",
    settledOverride: "settled",
    snoozedUntil: "2026-02-01T10:00:00.000Z"
  })
  const now = "2026-01-02T10:00:00.000Z"
  expect(threadDropLifecycle(thread, "active", now)).toEqual({
    pin: false,
    unpin: true,
    unsettle: true,
    unsnooze: true
  })
  expect(threadDropLifecycle(thread, "pinned", now)).toMatchObject({ pin: true, unsettle: false })
})
