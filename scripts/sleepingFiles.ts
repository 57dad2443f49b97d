import type { Import } from "./imports.ts"

/** The last three are put in by the bundler: see mobile/metro.config.js. */
const BEGINNINGS = [
  "mobile/index.ts",
  "sandbox/main.ts",
  "mobile/platform/device/missingInEngine.ts",
  "mobile/platform/device/oneWindow.ts",
  "mobile/start/EmptyPage.tsx"
]

/** The contracts are all that is said on the wire, by whomever. */
const MAY_SLEEP = /^(?:client-runtime|mobile|shared)\/.*(?<!\.(?:bench|d|test|testing))\.tsx?$/

/** The half for browsers is the same module, also where only one of them draws. */
const moduleOf = (file: string) => file.replace(/(?:\.web)?\.tsx?$/, "")

/** What nothing leads to that runs, in the app or at its other ends. */
const sleepingFiles = (
  imports: ReadonlyMap<string, ReadonlyArray<Pick<Import, "to">>>
): ReadonlyArray<string> => {
  const halves = Map.groupBy(imports.keys(), moduleOf)
  const awake = new Set(BEGINNINGS.map(moduleOf))
  for (const module of awake) {
    for (const half of halves.get(module) ?? [])
      for (const { to } of imports.get(half)!) awake.add(moduleOf(to))
  }
  return [...imports.keys()].filter((file) => MAY_SLEEP.test(file) && !awake.has(moduleOf(file)))
}

/** A line of the page's list names folders, and after each of them the files that it means. */
const listedFiles = (page: string): ReadonlyArray<string> =>
  [...page.matchAll(/^- .*/gm)].flatMap(([line]) => {
    let folder = ""
    return [...line.matchAll(/`([^`]+)`/g)].flatMap(([, name]) => {
      if (!name!.endsWith("/")) return folder + name
      folder = name!
      return []
    })
  })

/** Who reads such a file takes it for one that runs, unless the page with all of them names it. */
export const sleepingRefusals = (
  imports: Parameters<typeof sleepingFiles>[0],
  page: { readonly name: string; readonly text: string }
): ReadonlyArray<string> => {
  const sleeping = sleepingFiles(imports)
  const listed = listedFiles(page.text)
  return [
    ...sleeping
      .filter((file) => !listed.includes(file))
      .map(
        (file) =>
          `${file}  Nothing that runs uses it: delete it, or say in ${page.name} what it is ready for.`
      ),
    ...listed
      .filter((file) => !sleeping.includes(file))
      .map(
        (file) =>
          `${page.name}  ${file} ${imports.has(file) ? "is used now" : "is gone"}: take it off the list.`
      )
  ]
}
