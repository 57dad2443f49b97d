import { globSync } from "node:fs"
import { expect, it } from "vitest"
import * as contracts from "./index.ts"

const modules = globSync("**/*.ts", { cwd: import.meta.dirname }).filter(
  (path) => !/^node_modules|^index\.|\.(test|testing|bench)\.ts$/.test(path)
)
const exportsOf = async (path: string): Promise<ReadonlyArray<readonly [string, unknown]>> =>
  Object.entries(await import(/* @vite-ignore */ `./${path}`))

// A name that two modules export would silently be missing from the index.
it("offers every name of every module, and none of the services in the cloud", async () => {
  const wrong: Array<string> = []
  for (const path of modules) {
    const isCloud = /^(relay|account|ai)\//.test(path)
    for (const [name, value] of await exportsOf(path)) {
      const offered = Reflect.get(contracts, name) === value
      if (offered === isCloud) wrong.push(`${path}: ${name}`)
    }
  }
  expect(modules.length).toBeGreaterThan(100)
  expect(wrong).toEqual([])
})
