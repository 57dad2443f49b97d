import { expect, it } from "vitest"
import { loadOnce } from "./loadOnce.ts"

it("all wait for one loading, and after a failure for the next one", async () => {
  const answers = [Promise.reject(new Error("The disk is busy.")), Promise.resolve("read")]
  const load = loadOnce(() => answers.shift()!)
  const outcomes = await Promise.allSettled([load(), load()])
  expect(outcomes.map(({ status }) => status)).toEqual(["rejected", "rejected"])
  expect(await Promise.all([load(), load()])).toEqual(["read", "read"])
  expect(await load()).toBe("read")
})
