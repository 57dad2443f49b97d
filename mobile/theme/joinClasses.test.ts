import { globSync, readFileSync } from "node:fs"
import * as path from "node:path"
import { extendTailwindMerge } from "tailwind-merge"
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

/** The general table, which is too large to be loaded before the first picture. */
const generalJoin = extendTailwindMerge<"border-curve">({
  extend: {
    theme: { text: ["3xs", "2xs"], spacing: [(value: string) => /^safe(-(or|offset)-.+)?$/.test(value)] },
    classGroups: {
      "font-weight": ["font-orvel-medium", "font-orvel-semibold", "font-orvel-bold"],
      "border-curve": ["border-continuous", "border-circular"]
    }
  }
})

const usedClasses = (): ReadonlyArray<string> => {
  const folder = path.join(import.meta.dirname, "..")
  const sources = globSync("**/*.tsx", { cwd: folder }).map((file) =>
    readFileSync(path.join(folder, file), "utf8")
  )
  const lists = sources.flatMap((source) => [
    ...source.matchAll(/lassName="([^"]+)"/g),
    ...[...source.matchAll(/joinClasses\(([^;]*?)\n? *\)/g)].flatMap(([, given = ""]) => [
      ...given.matchAll(/"([^"]+)"/g)
    ])
  ])
  const names = lists.flatMap(([, list = ""]) => list.split(/\s+/)).filter((name) => name !== "")
  // One size, such as "p-4", stands for all others of its kind.
  return [...new Map(names.map((name) => [name.replaceAll(/\d+(?:\.\d+)?/g, "0"), name])).values()]
}

it("judges any two classes that the app uses as the general table does", () => {
  const classes = usedClasses()
  expect(classes.length).toBeGreaterThan(200)
  const differing = classes.flatMap((one) =>
    classes.flatMap((other) =>
      joinClasses(one, other) === generalJoin(one, other) || one === other ? [] : [`${one} ${other}`]
    )
  )
  expect(differing).toEqual([])
})
