import { expect, it } from "vitest"
import { makePasses } from "./passes.ts"

it("what is asked for during a pass is done by one more, also after a failure", async () => {
  const seen: Array<ReadonlyArray<string>> = []
  let wanted: ReadonlyArray<string> = ["first"]
  const ends: Array<PromiseWithResolvers<void>> = []
  const ask = makePasses(async () => {
    seen.push(wanted)
    const end = Promise.withResolvers<void>()
    ends.push(end)
    await end.promise
    return seen.length
  })

  const first = ask()
  await expect.poll(() => seen).toEqual([["first"]])
  const others = ["second", "third"].map((name) => {
    wanted = [...wanted, name]
    return ask()
  })
  ends[0]!.reject(new Error("no network"))
  await expect(first).rejects.toThrow("no network")
  await expect.poll(() => seen).toEqual([["first"], ["first", "second", "third"]])
  ends[1]!.resolve()
  expect(await Promise.all(others)).toEqual([2, 2])
  expect(seen.length).toBe(2)
})
