import { expect, it } from "vitest"
import { onceAtATime, whenFree } from "./underWay"

it("what must not be dropped is done after what is under way, in its order", async () => {
  const log: Array<string> = []
  const reading = Promise.withResolvers<void>()
  const work = (name: string, text: string) => () => onceAtATime(name, async () => void log.push(text))
  const file = onceAtATime("draft", () => reading.promise)
  const pasted = ["first", "second", "third"].map((text) => whenFree("draft", work("draft", text)))
  await whenFree("other", work("other", "elsewhere"))
  expect(log).toEqual(["elsewhere"])
  reading.resolve()
  await Promise.all([file, ...pasted])
  expect(log).toEqual(["elsewhere", "first", "second", "third"])
})
