import { expect, it } from "vitest"
import { reuseUnchanged } from "./reuseUnchanged"

const card = (id: string, title = id) => ({ id, title, sources: [{ label: "判决书" }] })
const copy = <A>(value: A): A => structuredClone(value)

it("gives the very record again when it comes a second time", () => {
  const before = { today: "2026-05-13", cards: [card("a"), card("b")], none: null }
  expect(reuseUnchanged(before, copy(before))).toBe(before)
})

it.each([
  ["one more at the end", ["a", "b", "c", "d"]],
  ["one more at the beginning", ["d", "a", "b", "c"]],
  ["one gone", ["a", "c"]],
  ["another order", ["c", "a", "b"]]
])("finds each entry again by its name: %s", (_, names) => {
  const before = ["a", "b", "c"].map((id) => card(id))
  const after = reuseUnchanged(
    before,
    names.map((id) => card(id))
  )
  expect(after).toEqual(names.map((id) => card(id)))
  for (const entry of after) {
    const held = before.find(({ id }) => id === entry.id)
    if (held !== undefined) expect(entry).toBe(held)
  }
})

it("changes no more than what says something else, and never what was held", () => {
  const before = { cards: [card("a"), card("b")] }
  const held = copy(before)
  const after = reuseUnchanged(before, { cards: [card("a"), card("b", "新的")] })
  expect(after).toEqual({ cards: [card("a"), card("b", "新的")] })
  expect(after.cards[0]).toBe(before.cards[0])
  expect(after.cards[1]!.sources).toBe(before.cards[1]!.sources)
  expect(before).toEqual(held)
})

it.each<[string, object, object]>([
  ["a field that is gone", { a: 1, b: 2 }, { a: 1 }],
  ["a field in place of another", { a: 1, b: undefined }, { a: 1, c: undefined }],
  ["a list in place of a record", { a: {} }, { a: [] }]
])("does not take for the same: %s", (_, before, after) => {
  expect(reuseUnchanged(before, after)).toStrictEqual(after)
})
