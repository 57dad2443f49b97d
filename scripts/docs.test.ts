import { existsSync, globSync, readFileSync } from "node:fs"
import * as path from "node:path"
import { expect, it } from "vitest"

const code = globSync("{contracts,shared,client-runtime,mobile,sandbox,journeys,scripts}/**/*.{js,ts,tsx}", {
  exclude: (name) => name.includes("node_modules")
})
const words = new Set(code.flatMap((file) => readFileSync(file, "utf8").match(/\w+/g) ?? []))

const pages = globSync("{README.md,{docs,sandbox}/*.md,{client-runtime,mobile}/**/README.md}", {
  exclude: (name) => name.includes("node_modules")
})

it.each(pages)("what %s names is in the code", (page) => {
  const named = Array.from(readFileSync(page, "utf8").matchAll(/`([^`\n]+)`/g), ([, name]) => name!)
  const isThere = (file: string) => existsSync(file) || existsSync(path.join(path.dirname(page), file))
  const files = named.filter((name) => /^(?:[\w-]+\/)+[\w.-]+\.\w+$/.test(name))
  const identifiers = named.filter((name) => /^[A-Za-z]\w+$/.test(name))
  expect([
    ...files.filter((file) => !isThere(file)),
    ...identifiers.filter((name) => !words.has(name))
  ]).toEqual([])
})
