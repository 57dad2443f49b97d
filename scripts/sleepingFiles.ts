import type { Import } from "./imports.ts"

/** The last three are put in by the bundler: see mobile/metro.config.js. */
const BEGINNINGS = [
  "mobile/index.ts",
  "sandbox/main.ts",
  "mobile/platform/device/missingInEngine.ts",
  "mobile/platform/device/oneWindow.ts",
  "mobile/start/EmptyPage.tsx"
]

/**
 * Where files that nothing uses are looked for. Not among the contracts: they describe all that can be said on the wire,
 * whoever says it.
 */
const MAY_SLEEP = /^(?:client-runtime|mobile|shared)\/.*(?<!\.(?:bench|d|test|testing))\.tsx?$/

/** "A.tsx" and "A.web.tsx" are the same module, also if only one of them is used. */
const moduleOf = (file: string) => file.replace(/(?:\.web)?\.tsx?$/, "")

/** Files that neither the app nor the sandbox uses, not even through other files. */
export const sleepingFiles = (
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

/**
 * Names each file that nothing uses and that the page does not list: its reader would believe that it runs. Also names
 * files that are listed, but are used by now or gone.
 */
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
          `${file}  Nothing that runs uses it: use it, delete it, or say in ${page.name} what it is ready for.`
      ),
    ...listed
      .filter((file) => !sleeping.includes(file))
      .map(
        (file) =>
          `${page.name}  ${file} ${imports.has(file) ? "is used now" : "is gone"}: take it off the list.`
      )
  ]
}
