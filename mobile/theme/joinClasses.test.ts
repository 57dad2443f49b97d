import { expect, it } from "vitest"
import { joinClasses } from "./joinClasses"

it.each([
  ["a size keeps the colour", ["text-foreground-muted", "text-3xs"], "text-foreground-muted text-3xs"],
  ["a colour keeps the size", ["text-2xs", "text-danger-foreground"], "text-2xs text-danger-foreground"],
  ["the later size wins", ["text-base text-foreground", "text-3xs"], "text-foreground text-3xs"],
  ["the later colour wins", ["text-sm text-foreground", "text-icon-subtle"], "text-sm text-icon-subtle"],
  [
    "a curve is no border colour",
    ["border border-border", "border-continuous"],
    "border border-border border-continuous"
  ],
  ["the later weight wins", ["font-sans font-orvel-bold", "font-medium"], "font-sans font-medium"],
  ["a safe area is a padding", ["pb-4", "pb-safe-or-4"], "pb-safe-or-4"],
  [
    "a pressed look stands beside the resting one",
    ["bg-card", "active:bg-subtle"],
    "bg-card active:bg-subtle"
  ],
  ["absent entries are skipped", [undefined, false, "p-2", null, "p-3"], "p-3"]
] as const)("%s", (_, classes, expected) => {
  expect(joinClasses(...classes)).toBe(expected)
})
