import { expect, it } from "vitest"
import { silenceWatch } from "./silence.ts"

/**
 * The beat at which the connection counts as lost. Each sign is a beat, and says what came before it. "x": a frame. "?": a
 * frame, and a call was made. "!": the answer to the call. "¿": a call was made, but no frame came. "^": a frame, and a call
 * was made that carries a megabyte. ".": nothing.
 */
const lostAt = (line: string) => {
  const watch = silenceWatch()
  const beat = [...line].findIndex((event) => {
    if (event === "!") watch.answer("call")
    if (event !== "." && event !== "¿") watch.hear()
    if (event === "?" || event === "¿") watch.ask("call")
    if (event === "^") watch.ask("call", 1_000_000)
    return watch.isLostAtBeat()
  })
  return beat === -1 ? null : beat + 1
}

it.each([
  ["a tunnel", "xxxxx......", 9],
  ["a long list on a slow network", "?..........!xxxx", null],
  ["a long list behind another", "?..x..........!x", null],
  ["a piece of a file, after a while", "xxxx?x.......!x", null],
  ["a long recording that is sent", `^${".".repeat(27)}!xxxx`, null],
  ["a scan that is sent while an agent writes, and then has finished", "^xxxxx......!xxxx", null],
  ["a tunnel after the list", "?.....!......", 11],
  ["a tunnel into which the lawyer asks", "xxx.¿......", 7],
  ["a subscription without news, and a tunnel", "?xxx......", 8],
  ["a computer that never answers", `?${".".repeat(40)}`, 20]
])("%s", (_, line, beat) => expect(lostAt(line)).toBe(beat))
