import { expect, it } from "vitest"
import { disposeOnFoundationReplace } from "./disposeOnFoundationReplace.ts"

it("ends what the app has one of when its module is replaced, and never in a release", () => {
  const replaced: Array<() => void> = []
  let ended = 0
  const end = () => void ended++
  disposeOnFoundationReplace(undefined, end)
  disposeOnFoundationReplace({ dispose: (callback) => void replaced.push(callback) }, end)
  expect(ended).toBe(0)
  for (const callback of replaced) callback()
  expect(ended).toBe(1)
})
