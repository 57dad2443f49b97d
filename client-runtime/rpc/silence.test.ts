import { expect, it } from "vitest"
import { silenceWatch } from "./silence.ts"

/** "x": something was heard since the last beat. */
const lostAt = (line: string) => {
  const watch = silenceWatch()
  const beat = [...line].findIndex((heard) => {
    if (heard === "x") watch.hear()
    return watch.isLostAtBeat()
  })
  return beat === -1 ? null : beat + 1
}

it.each([
  ["a tunnel, after a while", "xxxxx......", 9],
  ["a long list on a slow network, as the first that comes", "x..........xxxx", null],
  ["the cases before it", "x..x..........xxxx", null],
  ["a conversation after it, which takes as long again", "x....xxx........x", null],
  ["a tunnel after it", `x....xxx${".".repeat(20)}`, 17],
  ["a computer that never says a word", ".".repeat(40), 25]
])("%s", (_, line, beat) => expect(lostAt(line)).toBe(beat))
