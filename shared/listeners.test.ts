import { expect, it } from "vitest"
import { makeListeners } from "./listeners.ts"

it("who leaves and comes back while being told hears of a change once, and who has left not at all", () => {
  const { subscribe, tell } = makeListeners<[change: string]>()
  const heard: Array<string> = []
  const hear = (change: string) => {
    heard.push(change)
    leave()
    leaveToo()
    leave = subscribe(hear)
  }
  let leave = subscribe(hear)
  const leaveToo = subscribe((change) => heard.push(`too: ${change}`))
  tell("first")
  tell("second")
  expect(heard).toEqual(["first", "second"])
})
