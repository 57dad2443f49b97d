import { expect, it } from "vitest"
import { narrowCaseActions } from "./narrowCaseActions"

const suggestions = { kind: "suggestions", key: "s", count: 1, preview: ["补充送达地址"] }

it("keeps the actions that the app knows, and overlooks no broken one", () => {
  expect(narrowCaseActions([null, "event", { kind: "newer" }, suggestions])).toEqual([suggestions])
  expect(() => narrowCaseActions([suggestions, { kind: "event", key: "e" }])).toThrow()
  expect(() => narrowCaseActions({ items: [suggestions] })).toThrow()
})
