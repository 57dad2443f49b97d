import { existsSync, globSync, readFileSync } from "node:fs"
import { expect, it } from "vitest"

it.each(["README.md", ...globSync("docs/*.md")])("the files that %s leads to are there", (page) => {
  const named = [...readFileSync(page, "utf8").matchAll(/`((?:[\w-]+\/)+[\w.-]+\.\w+)`/g)].map(
    ([, file]) => file!
  )
  expect(named.filter((file) => !existsSync(file))).toEqual([])
})
