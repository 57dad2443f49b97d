import { spawnSync } from "node:child_process"
import { globSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { type Limit, limitsTable } from "./limits.ts"

// Words after the command name the benchmarks to run.
const wanted = process.argv.slice(2)
const files = globSync("{contracts,shared,client-runtime,mobile,sandbox,journeys}/**/*.bench.ts", {
  exclude: (name) => name.includes("node_modules")
}).filter((file) => wanted.length === 0 || wanted.some((word) => file.includes(word)))

const folder = mkdtempSync(path.join(tmpdir(), "veskora-bench-"))
const limitsFile = path.join(folder, "limits")
writeFileSync(limitsFile, "")

// One after another: each wants the machine to itself.
const broken = files.toSorted().filter((file) => {
  console.log(`\n${file}`)
  const { status } = spawnSync(process.execPath, ["--disable-warning=MODULE_TYPELESS_PACKAGE_JSON", file], {
    stdio: "inherit",
    env: { ...process.env, LIMITS_FILE: limitsFile }
  })
  return status !== 0
})

const said: ReadonlyArray<Limit | string> = readFileSync(limitsFile, "utf8")
  .split("\n")
  .filter((line) => line !== "")
  .map((line) => JSON.parse(line))
rmSync(folder, { recursive: true })
console.log(`\n${limitsTable(said.filter((each) => typeof each !== "string"))}`)
for (const each of said) if (typeof each === "string") console.log(each)
if (broken.length > 0) {
  console.log(`\nNot well: ${broken.join(", ")}`)
  process.exitCode = 1
}
