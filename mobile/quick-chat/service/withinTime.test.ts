import { expect, it } from "vitest"
import { QuickChatApiError } from "./quickChatApiError"
import { withinTime } from "./withinTime"

const texts = { tooLate: "太久了", otherwise: "没有成功" }

/** Fails once it is told to end, as `fetch` does. */
const untilEnded = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => {
    const end = () => reject(new Error("ended"))
    if (signal.aborted) end()
    signal.addEventListener("abort", end)
  })

it.each([
  ["that takes too long", untilEnded, AbortSignal.any([]), "太久了"],
  ["that nobody wants any more", untilEnded, AbortSignal.abort(), "ended"],
  ["that fails", () => Promise.reject(new TypeError("offline")), undefined, "没有成功"],
  ["that the service refuses", () => Promise.reject(new QuickChatApiError("额度用完")), undefined, "额度用完"]
])("a request %s", async (_, run, signal, text) => {
  await expect(withinTime({ ...texts, limitMs: 10, signal }, run)).rejects.toThrow(text)
})
