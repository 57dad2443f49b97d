import type { Import } from "./imports.ts"

/** This many test files run in seconds. */
const ENOUGH = 40

/** "a.ts", "a.web.ts" and "a.testing.ts" are one module. */
const moduleOf = (file: string) => file.replace(/\.(?:web|testing)(?=\.tsx?$)/, "")

/**
 * The test files that a change can break, the nearest first. `near` has those that have changed or import a changed file,
 * and others up to `ENOUGH`; `beyond` has the rest.
 */
export const testsReached = (
  changed: ReadonlyArray<string>,
  imports: ReadonlyMap<string, ReadonlyArray<Pick<Import, "to">>>
): { readonly near: ReadonlyArray<string>; readonly beyond: ReadonlyArray<string> } => {
  const importers = Map.groupBy(
    [...imports].flatMap(([file, all]) => all.map(({ to }) => ({ file: moduleOf(file), to: moduleOf(to) }))),
    ({ to }) => to
  )
  const distances = new Map(changed.map((file) => [moduleOf(file), 0]))
  for (const [module, distance] of distances) {
    for (const { file } of importers.get(module) ?? []) {
      if (!distances.has(file)) distances.set(file, distance + 1)
    }
  }
  const tests = [...distances.keys()].filter((file) => /\.test\.tsx?$/.test(file) && imports.has(file))
  const direct = tests.filter((file) => distances.get(file)! <= 1)
  const most = Math.max(ENOUGH, direct.length)
  return { near: tests.slice(0, most), beyond: tests.slice(most) }
}
