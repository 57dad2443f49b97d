import { spawnSync } from "node:child_process"
import { globSync } from "node:fs"

const files = globSync("{contracts,shared,client-runtime,mobile,sandbox,journeys}/**/*.bench.ts", {
  exclude: (name) => name.includes("node_modules")
})
if (files.length === 0) console.log("There is nothing to measure yet.")

// One after another: each wants the machine to itself.
for (const file of files.toSorted()) {
  console.log(`\n${file}`)
  if (
    spawnSync(process.execPath, ["--disable-warning=MODULE_TYPELESS_PACKAGE_JSON", file], {
      stdio: "inherit"
    }).status !== 0
  )
    process.exitCode = 1
}
