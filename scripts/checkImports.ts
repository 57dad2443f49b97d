import { readFileSync } from "node:fs"
import { firstScriptRefusals } from "./firstScript.ts"
import { importRefusal } from "./importRules.ts"
import { files, imports } from "./imports.ts"
import { sleepingRefusals } from "./sleepingFiles.ts"

const WORKSPACES = ["contracts", "shared", "client-runtime", "mobile", "sandbox"]

const refusedImports = (): ReadonlyArray<string> =>
  [...imports].flatMap(([from, all]) =>
    all.flatMap(({ line, names, to }) => {
      const refusal = importRefusal({ from, to, names })
      return refusal === undefined ? [] : `${from}:${line}  ${refusal}`
    })
  )

const EXPORT = /^export (?:abstract )?(?:const|function\*?|class) (?<name>\w+)/gm

/**
 * In these folders, an export that nobody uses is refused. The other packages are libraries, and may offer more than is
 * used today. So may files that replace one of the same name, and the empty page, which only the bundler uses.
 */
const OFFERS_ONLY_WHAT_IS_USED = /^(?:mobile|sandbox|journeys)\//
const MAY_OFFER_MORE = /\.(?:web|testing|config)\.tsx?$|^journeys\/phone\/engine\/inside\/|\/EmptyPage\.tsx$/

const unusedExports = (): ReadonlyArray<string> => {
  const taken = new Set(
    [...imports.values()].flat().flatMap(({ names, to }) => names.map((name) => `${to} ${name}`))
  )
  return files
    .filter(
      (file) => OFFERS_ONLY_WHAT_IS_USED.test(file) && !MAY_OFFER_MORE.test(file) && !taken.has(`${file} *`)
    )
    .flatMap((file) =>
      [...readFileSync(file, "utf8").matchAll(EXPORT)]
        .map(({ groups }) => groups!["name"]!)
        .filter((name) => !taken.has(`${file} ${name}`))
        .map((name) => `${file}  Nobody else uses ${name}: it need not be exported, or is not needed at all.`)
    )
}

/**
 * Imports of packages that only another workspace names. Its next change may remove the package, or bring another version.
 */
const unnamedPackages = (): ReadonlyArray<string> => {
  const namedBy = (manifest: string): ReadonlySet<string> => {
    const { dependencies = {}, devDependencies = {} } = JSON.parse(readFileSync(manifest, "utf8"))
    return new Set([...Object.keys(dependencies), ...Object.keys(devDependencies)])
  }
  const named = new Map(WORKSPACES.map((workspace) => [workspace, namedBy(`${workspace}/package.json`)]))
  const forAll = namedBy("package.json")
  return [...imports].flatMap(([from, all]) => {
    const own = named.get(from.split("/")[0]!)
    return all.flatMap(({ line, module }) => {
      const name = /^(?:@[^/]+\/)?[^/]+/.exec(module)![0]
      if (own === undefined || /^(?:\.|node:)/.test(module) || own.has(name) || forAll.has(name)) return []
      return [`${from}:${line}  ${from.split("/")[0]}/package.json does not name ${name}.`]
    })
  })
}

const WAYS = "docs/ways.md"

const refusals = [
  ...refusedImports(),
  ...unusedExports(),
  ...unnamedPackages(),
  ...firstScriptRefusals(imports),
  ...sleepingRefusals(imports, { name: WAYS, text: readFileSync(WAYS, "utf8") })
]
for (const refusal of refusals) console.log(refusal)
process.exitCode = refusals.length > 0 ? 1 : 0
