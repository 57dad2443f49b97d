import { expect, it } from "vitest"
import { message } from "../feed/scriptedRun.testing"
import { makeReplyTicks } from "./replyTicks"

const reply = (id: string, text: string, streaming = true) => message("assistant", text, 1, { id, streaming })

it("a reply is felt as it begins and grows, not more often than three times a second, and not when it ends", () => {
  const felt: Array<number> = []
  let now = 0
  const hear = makeReplyTicks(() => felt.push(now))
  const said = [
    [1000, reply("a", "已经在写")],
    [1100, reply("a", "已经在写了")],
    [1300, reply("a", "已经在写了，还")],
    [1420, reply("a", "已经在写了，还在写")],
    [2000, reply("a", "已经在写了，还在写")],
    [2100, reply("a", "已经在写了，还在写。", false)],
    [2200, reply("b", "")],
    [2300, reply("b", "又")]
  ] as const
  for (const [time, each] of said) hear([each], (now = time))
  expect(felt).toEqual([1100, 1420, 2200])
})
