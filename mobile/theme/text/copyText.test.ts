import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { clipboard } from "../../platform/exchange/clipboard"
import { haptics } from "../../platform/screen/haptics"
import { hostTopToasts } from "../overlays/topToast"
import { copyTextWithHaptic, tryCopyTextWithHaptic } from "./copyText"

const writeText = vi.spyOn(clipboard, "writeText")
const impact = vi.spyOn(haptics, "impact")
const log = vi.spyOn(console, "error")

beforeEach(() => void log.mockImplementation(() => {}))
afterEach(() => void vi.clearAllMocks())

it("tells that the text did not reach the clipboard, and logs what it was but not the text", async () => {
  writeText.mockRejectedValueOnce(new Error("denied"))
  expect(await tryCopyTextWithHaptic("当事人张某", { target: "引文" })).toBe(false)
  expect(impact).toHaveBeenCalledExactlyOnceWith("light")
  expect(log).toHaveBeenCalledExactlyOnceWith(
    "Failed to copy 引文 to the clipboard.",
    expect.objectContaining({ _tag: "CopyTextClipboardWriteError", target: "引文" })
  )
  expect(JSON.stringify(log.mock.calls)).not.toContain("张某")
})

it.each([
  ["复制失败", () => Promise.reject(new Error("denied"))],
  ["已复制", () => Promise.resolve()]
])("says %s after a press that shows nothing itself", async (said, answer) => {
  writeText.mockImplementationOnce(answer)
  const draw = vi.fn()
  const end = hostTopToasts(draw)
  copyTextWithHaptic("（2025）沪01民初1号", { target: "message" })
  await vi.waitFor(() => expect(draw).toHaveBeenCalledExactlyOnceWith(said))
  end()
})

it("copies although the phone cannot tap", async () => {
  vi.spyOn(haptics, "selection").mockRejectedValueOnce(new Error("no motor"))
  expect(await tryCopyTextWithHaptic("12,500.00", { target: "amount", feedback: "selection" })).toBe(true)
  expect(impact).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(log).toHaveBeenCalledOnce())
})
