import { expect, it } from "vitest"
import { boolean, definePreferences, number, oneOf, text } from "./preferences"

const group = definePreferences({ size: number, mode: oneOf("dark", "light"), name: text, isOpen: boolean })

it("keeps of a stored record only what it understands", () => {
  expect(group.of({ size: "16", mode: "auto", name: " 张律师 ", isOpen: false, other: 1 })).toEqual({
    name: "张律师",
    isOpen: false
  })
  expect(group.of({ size: null, name: " " })).toEqual({})
  expect(definePreferences({ constructor: text }).of({})).toEqual({})
})

it("answers with the same object until one of its own choices changes", () => {
  const chosen = group.of({ size: 16, other: 1 })
  expect(group.of({ size: 16, other: 2 })).toBe(chosen)
  expect(group.of({ size: 17, other: 2 })).toEqual({ size: 17 })
})
