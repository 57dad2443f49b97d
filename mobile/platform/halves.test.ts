import { readdirSync } from "node:fs"
import { expect, it } from "vitest"

it("gives the browser its half of every module", () => {
  // The bundler tries all forms of "x.ts" before any of "x.tsx": a browser half with the other ending than the
  // device's is passed over without a word.
  const names = readdirSync(import.meta.dirname, { recursive: true, encoding: "utf8" })
  const passedOver = names.filter((name) => {
    const [module, half, ending] = name.split(".")
    return half === "web" && ending === "tsx" && names.includes(`${module}.ts`)
  })
  expect(passedOver).toEqual([])
})
