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
    const refusal = importRefusal({ from, to: resolve(from, specifier), names })
    if (refusal === undefined) continue
    refused += 1
    console.log(`${from}:${source.slice(0, match.index).split("\n").length}  ${refusal}`)
  }
}
process.exitCode = refused > 0 ? 1 : 0
