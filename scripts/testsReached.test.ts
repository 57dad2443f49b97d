import { expect, it } from "vitest"
import { testsReached } from "./testsReached.ts"

const reached = (changed: ReadonlyArray<string>, app: Readonly<Record<string, ReadonlyArray<string>>>) =>
  testsReached(changed, new Map(Object.entries(app).map(([file, all]) => [file, all.map((to) => ({ to }))])))

const APP = {
  "app/list.test.ts": ["app/list.ts"],
  "app/time.test.ts": ["app/time.ts"],
  "app/text.test.ts": ["app/text.ts"],
  "app/list.ts": ["app/row.ts"],
  "app/row.ts": ["app/time.ts", "app/list.ts"],
  "app/time.ts": [],
  "app/time.web.ts": ["app/zone.ts"],
  "app/zone.ts": []
}

it.each([
  ["over several imports, the nearest first", "app/time.ts", ["app/time.test.ts", "app/list.test.ts"]],
  ["by another half of a module", "app/zone.ts", ["app/time.test.ts", "app/list.test.ts"]],
  ["that has changed itself", "app/text.test.ts", ["app/text.test.ts"]],
  ["but none that is gone", "app/gone.test.ts", []]
])("finds a test %s", (_, changed, tests) => {
  expect(reached([changed], APP)).toEqual({ near: tests, beyond: [] })
})

it("leaves out only tests that are further away than the next import", () => {
  const tests = (name: string, count: number, to: string) =>
    Object.fromEntries(Array.from({ length: count }, (_, index) => [`${name}${index}.test.ts`, [to]]))
  const sizes = (direct: number) => {
    const { beyond, near } = reached(["rule.ts"], {
      ...tests("far", 50, "view.ts"),
      ...tests("direct", direct, "rule.ts"),
      "view.ts": ["rule.ts"]
    })
    return [near.filter((file) => file.startsWith("direct")).length, near.length, beyond.length]
  }
  expect(sizes(60)).toEqual([60, 60, 50])
  expect(sizes(10)).toEqual([10, 40, 20])
})
