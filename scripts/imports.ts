import { existsSync, globSync, readFileSync, statSync } from "node:fs"
import * as path from "node:path"

const IMPORT =
  /^(?:import|export)\s(?<types>type\s)?(?<clause>[^"';]*?)\sfrom\s+"(?<from>[^"]+)"|^import\s+"(?<bare>[^"]+)"|\bimport\("(?<lazy>[^"]+)"\)/gm

const ENDINGS = ["", ".ts", ".tsx", ".web.ts", ".web.tsx"]

export interface Import {
  readonly line: number
  /** The module as the import names it. */
  readonly module: string
  /** One of our own files, or a module as it is written. */
  readonly to: string
  /** The imported names, without what follows "as"; "*" if the whole file is imported. */
  readonly names: ReadonlyArray<string>
  /** Whether the module is loaded together with the file. Types are not, nor is an `import()`. */
  readonly isLoadedAtOnce: boolean
}

const resolve = (importer: string, specifier: string): string => {
  const own = specifier.startsWith("@quarnix/") ? specifier.slice("@quarnix/".length) : undefined
  if (own === undefined && !specifier.startsWith(".")) return specifier
  const file = own ?? path.join(path.dirname(importer), specifier)
  const ending = ENDINGS.find((end) => existsSync(file + end) && statSync(file + end).isFile())
  return file + (ending ?? "")
}

const importsOf = (file: string): ReadonlyArray<Import> => {
  const source = readFileSync(file, "utf8")
  return [...source.matchAll(IMPORT)].map(({ groups = {}, index }) => {
    const { bare, clause = "", from, lazy, types } = groups
    const module = from ?? bare ?? lazy ?? ""
    const parts = clause.split(/[{},]/).flatMap((part) => part.trim() || [])
    return {
      line: source.slice(0, index).split("\n").length,
      module,
      to: resolve(file, module),
      names:
        clause.includes("*") || lazy !== undefined
          ? ["*"]
          : parts.map((part) => part.replace(/^type /, "").replace(/ as .*/, "")),
      isLoadedAtOnce:
        lazy === undefined &&
        types === undefined &&
        !(clause.startsWith("{") && parts.every((part) => part.startsWith("type ")))
    }
  })
}

export const files = globSync(
  "{contracts,shared,client-runtime,mobile,sandbox,scripts,journeys}/**/*.{ts,tsx}",
  {
    exclude: (name) => name.includes("node_modules") || name === "mobile/android"
  }
)
/** The imports of each file. */
export const imports: ReadonlyMap<string, ReadonlyArray<Import>> = new Map(
  files.map((file) => [file, importsOf(file)])
)
