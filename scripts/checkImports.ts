import { existsSync, globSync, readFileSync, statSync } from "node:fs"
import * as path from "node:path"
import { importRefusal } from "./importRules.ts"

const IMPORT =
  /^(?:import|export)\s(?:type\s)?(?<clause>[^"';]*?)\sfrom\s+"(?<from>[^"]+)"|^import\s+"(?<bare>[^"]+)"|\bimport\("(?<lazy>[^"]+)"\)/gm

const ENDINGS = ["", ".ts", ".tsx", ".web.ts", ".web.tsx"]

/** Our own packages and relative imports become files; everything else stays as it is written. */
const resolve = (importer: string, specifier: string): string => {
  const own = specifier.startsWith("@quarnix/") ? specifier.slice("@quarnix/".length) : undefined
  if (own === undefined && !specifier.startsWith(".")) return specifier
  const file = own ?? path.join(path.dirname(importer), specifier)
  const ending = ENDINGS.find((end) => existsSync(file + end) && statSync(file + end).isFile())
  return file + (ending ?? "")
}

const files = globSync("{contracts,shared,client-runtime,mobile,sandbox,scripts,journeys}/**/*.{ts,tsx}", {
  exclude: (name) => name.includes("node_modules") || name === "mobile/android"
})

let refused = 0
/** Of each file, what others take from it; "*" where they take all of it. */
const taken = new Map<string, Set<string>>()
for (const from of files) {
  const source = readFileSync(from, "utf8")
  for (const match of source.matchAll(IMPORT)) {
    const { clause = "", from: named, bare, lazy } = match.groups ?? {}
    const specifier = named ?? bare ?? lazy ?? ""
    const names = clause.split(/[{},]/).map((name) =>
      name
        .trim()
        .replace(/^type /, "")
        .replace(/ as .*/, "")
    )
    const to = resolve(from, specifier)
    const takenThere = taken.get(to) ?? new Set()
    for (const name of clause.includes("*") || lazy !== undefined ? ["*"] : names) takenThere.add(name)
    taken.set(to, takenThere)
    const refusal = importRefusal({ from, to, names })
    if (refusal === undefined) continue
    refused += 1
    console.log(`${from}:${source.slice(0, match.index).split("\n").length}  ${refusal}`)
  }
}

const EXPORT = /^export (?:abstract )?(?:const|function\*?|class) (?<name>\w+)/gm

/**
 * Packages below the app are libraries and may offer more than is used today. Some files stand in for one of the same
 * name, the bundler puts the empty page in, and the split workspace will need the last one.
 */
const OFFERS_ONLY_WHAT_IS_USED = /^(?:mobile|sandbox|journeys)\//
const MAY_OFFER_MORE = /\.(?:web|testing|config)\.tsx?$|\/(?:EmptyPage\.tsx|tabsReplacedBySplit\.ts)$/

for (const file of files) {
  const takenHere = taken.get(file)
  if (!OFFERS_ONLY_WHAT_IS_USED.test(file) || MAY_OFFER_MORE.test(file) || takenHere?.has("*")) continue
  for (const { groups } of readFileSync(file, "utf8").matchAll(EXPORT)) {
    const name = groups!["name"]!
    if (takenHere?.has(name)) continue
    refused += 1
    console.log(`${file}  Nobody else uses ${name}: it need not be exported, or is not needed at all.`)
  }
}

/**
 * What draws the first picture is loaded and evaluated before anything else, on phones too. It may use these alone, so
 * that start-up stays as it is while the app grows; everything else belongs behind the `import()` in mobile/start.
 */
const FIRST_SCRIPT_MAY_USE = new Set([
  "@material/material-color-utilities",
  "expo",
  "expo-blur",
  "expo-secure-store",
  "expo-status-bar",
  "expo-system-ui",
  "react",
  "react-dom",
  "react-native",
  "react-native-safe-area-context",
  "react-native-svg",
  "uniwind"
])
const LARGEST_FIRST_SCRIPT = 86

const isOnlyTypes = (statement: string, clause: string) =>
  /^(?:import|export) type\s/.test(statement) ||
  (/^\{[^}]*\}$/.test(clause.trim()) &&
    clause
      .replace(/[{}]/g, "")
      .split(",")
      .every((name) => name.trim() === "" || name.trim().startsWith("type ")))

const inFirstScript = new Set<string>()
const follow = (file: string, chain: ReadonlyArray<string>): void => {
  if (inFirstScript.has(file) || !/\.tsx?$/.test(file)) return
  inFirstScript.add(file)
  const halves = [file, file.replace(/\.(tsx?)$/, ".web.$1")].filter((half) => existsSync(half))
  for (const half of halves) {
    for (const match of readFileSync(half, "utf8").matchAll(IMPORT)) {
      const { clause = "", from: named, bare } = match.groups ?? {}
      const specifier = named ?? bare
      if (specifier === undefined || isOnlyTypes(match[0], clause)) continue
      const to = resolve(half, specifier)
      if (existsSync(to)) follow(to, [...chain, to])
      else if (!FIRST_SCRIPT_MAY_USE.has(to)) {
        refused += 1
        console.log(`${half}  The first script may not use ${to}. It comes in by ${chain.join(" → ")}`)
      }
    }
  }
}
follow("mobile/index.ts", ["mobile/index.ts"])
if (inFirstScript.size > LARGEST_FIRST_SCRIPT) {
  refused += 1
  console.log(
    `The first script has ${inFirstScript.size} files of ours; ${LARGEST_FIRST_SCRIPT} are allowed.`
  )
}
process.exitCode = refused > 0 ? 1 : 0
