import { describe, expect, it } from "vitest"
import {
  composeGreeting,
  displayGreetingName,
  greetingFontSize,
  normalizePreferredName,
  pickPreferredName,
  preferredNameInitial
} from "./preferredName"

const entry = (
  content: string,
  createdAt: string,
  updatedAt?: string | null,
  category = "preferred_name"
) => ({
  id: content,
  category,
  content,
  createdAt,
  ...(updatedAt !== undefined && { updatedAt })
})

describe("the name of a profile", () => {
  it.each([
    ["the newest", [entry("沈", "2024", "2025-01-02"), entry("老沈", "2025-03-01")], "老沈"],
    ["the first of two equally new", [entry("沈", "2025"), entry("老沈", "2024", "2025")], "沈"],
    ["no other entry", [entry("沈", "2024"), entry("执业证", "2025", null, "licence")], "沈"],
    ["none when the newest says nothing", [entry("沈", "2024"), entry("\u0007", "2025")], null],
    ["none without an entry", [], null]
  ])("is %s", (_, entries, name) => {
    expect(pickPreferredName(entries)).toBe(name)
  })
})

it.each([
  [" 沈\u0007律师 ", "沈律师"],
  ["沈\u3000\u3000律师", "沈 律师"],
  ["\u0000 \u009f", null],
  [undefined, null]
])("%j is normalized to %j", (text, name) => {
  expect(normalizePreferredName(text)).toBe(name)
})

it.each([
  ["六个字的名字", "六个字的名字", "六"],
  ["七个字的长名字", "七个字的长…", "七"],
  ["😀沈律师事务", "😀沈律师事务", "😀"],
  ["138****8000", null, "1"]
])("%s is greeted as %s, with the initial %s", (name, greeted, initial) => {
  expect(displayGreetingName(name)).toBe(greeted)
  expect(preferredNameInitial(name)).toBe(initial)
  expect(composeGreeting("下午好", greeted)).toBe(greeted === null ? "下午好" : `下午好，${greeted}`)
})

it.each([
  ["下午好，沈某", 160, 28],
  ["下午好，沈某", 300, 34],
  ["下午好，沈某", 100, 26],
  ["", 100, 34]
])("the greeting %s in %d units is set in %d", (text, width, size) => {
  expect(greetingFontSize(text, width)).toBe(size)
})
