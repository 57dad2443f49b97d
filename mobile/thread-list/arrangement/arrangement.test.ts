import { expect, it } from "vitest"
import { threadOf } from "../../docket/thread.testing"
import type { ThreadMovePlanner } from "../order/threadMoves"
import {
  arrangementVersion,
  dropTargetAt,
  gapPosition,
  layArrangement,
  scrollSpeed,
  threadDragGapOffset
} from "./arrangementRows"
import { rowMoves } from "./rowMoves"

const sections = {
  pinned: [threadOf("p")],
  active: [threadOf("a"), threadOf("b")],
  snoozed: [threadOf("z")],
  settled: [threadOf("s")]
}
// pinned 0, p 48, active 104, a 152, b 208, snoozed 264, settled 312
const rows = layArrangement(sections, new Set())
const anywhere: ThreadMovePlanner = (id) => [{ id, orderKey: "n" }]
const nowhere: ThreadMovePlanner = () => null

const dropped = (position: number, given: object = {}) =>
  dropTargetAt({
    rows,
    position,
    id: "office:a",
    source: "active",
    canSettle: true,
    planners: { pinned: anywhere, active: anywhere },
    ...given
  })

it.each([
  ["a header, the top of its section", 10, {}, ["pinned", null, "before"]],
  ["the upper half of a row, the place above it", 60, {}, ["pinned", "office:p", "before"]],
  ["the lower half, the place below it", 80, {}, ["pinned", "office:p", "after"]],
  ["what sleeps, nowhere", 270, {}, undefined],
  ["what is done, among that", 9999, {}, ["settled", null, "before"]],
  ["that on a computer that settles nothing, nowhere", 320, { canSettle: false }, undefined],
  ["what is done, from there, nowhere", 320, { source: "settled" }, undefined],
  ["where it cannot stand, nowhere", 60, { planners: { pinned: nowhere, active: anywhere } }, undefined]
])("a row let go over %s", (_, position, given, expected) => {
  const target = dropped(position, given)
  expect(target ? [target.section, target.targetId, target.placement] : undefined).toEqual(expected)
})

it.each([
  ["a pin", "pinned", { pinnedAt: "2026-05-01T00:00:00Z" }, "threadPinning", "取消置顶 上移 下移"],
  ["a pin of an old computer", "pinned", { pinnedAt: "2026-05-01T00:00:00Z" }, undefined, "上移 下移"],
  ["what is under way", "active", {}, "threadSettlement", "收起 上移 下移"],
  ["what is done", "settled", { settledOverride: "settled" }, "threadSettlement", "取消收起"],
  ["what sleeps", "snoozed", { snoozedUntil: "2026-06-01T00:00:00Z" }, "threadPinning", "置顶"]
] as const)("a screen reader offers for %s what a drag can do", (_, section, given, capability, expected) => {
  const moves = rowMoves(
    { key: "office:a", section, thread: threadOf("a", given) },
    {
      can: (asked) => asked === capability,
      now: "2026-05-13T00:00:00Z",
      planners: { pinned: anywhere, active: anywhere }
    }
  )
  expect(moves.map(({ label }) => label).join(" ")).toBe(expected)
})

it("opens a gap where the row would go", () => {
  const dragged = rows.find(({ key }) => key === "office:b")!
  const gap = gapPosition(rows, dragged, dropped(60))
  const shifts = rows.map(({ offset }) => threadDragGapOffset(offset, dragged.offset, 56, gap))
  expect(shifts).toEqual([0, 56, 56, 56, 0, 0, 0])
  const first = rows.find(({ key }) => key === "office:p")!
  const below = gapPosition(rows, first, dropped(200))
  expect(rows.map(({ offset }) => threadDragGapOffset(offset, first.offset, 56, below))).toEqual([
    0, 0, -56, -56, 0, 0, 0
  ])
})

it("ends a drag when the order changes, not when a title does", () => {
  const version = (given: object) =>
    arrangementVersion(layArrangement({ ...sections, pinned: [threadOf("p", given)] }, new Set()))
  expect(version({ title: "新标题" })).toBe(version({}))
  expect(version({ pinOrderKey: "n" })).not.toBe(version({}))
})

it("scrolls faster the nearer the finger is to the edge", () => {
  expect([-10, 0, 24, 48, 300, 376, 500].map((y) => scrollSpeed(y, 400))).toEqual([
    -1, -1, -0.5, 0, 0, 0.5, 1
  ])
})
