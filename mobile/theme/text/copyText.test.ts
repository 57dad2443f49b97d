import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { hostTopToasts } from "../overlays/topToast"
import { copyTextWithHaptic, tryCopyTextWithHaptic } from "./copyText"

const device = vi.hoisted(() => ({ writeText: vi.fn(), impact: vi.fn(), selection: vi.fn() }))
vi.mock("../../platform/exchange/clipboard", () => ({ clipboard: { writeText: device.writeText } }))
vi.mock("../../platform/screen/haptics", () => ({
  haptics: { impact: device.impact, selection: device.selection }
}))

const log = vi.spyOn(console, "error")

beforeEach(() => {
  log.mockImplementation(() => {})
  for (const facility of Object.values(device)) facility.mockResolvedValue(undefined)
})
afterEach(() => void vi.clearAllMocks())

it("tells that the text did not reach the clipboard, and logs what it was but not the text", async () => {
  device.writeText.mockRejectedValue(new Error("denied"))
  expect(await tryCopyTextWithHaptic("当事人张某", { target: "引文" })).toBe(false)
  expect(device.impact).toHaveBeenCalledExactlyOnceWith("light")
  expect(log).toHaveBeenCalledExactlyOnceWith(
    "Failed to copy 引文 to the clipboard.",
    expect.objectContaining({ _tag: "CopyTextClipboardWriteError", target: "引文" })
  )
  expect(JSON.stringify(log.mock.calls)).not.toContain("张某")
})

it.each([
  ["复制失败", () => Promise.reject(new Error("denied"))],
  ["已复制", () => Promise.resolve()]
])("says %s after a press that shows nothing itself", async (said, writeText) => {
  device.writeText.mockImplementation(writeText)
  const draw = vi.fn()
  const end = hostTopToasts(draw)
  copyTextWithHaptic("（2025）沪01民初1号", { target: "message" })
  await vi.waitFor(() => expect(draw).toHaveBeenCalledExactlyOnceWith(said))
  end()
})

it("copies although the phone cannot tap", async () => {
  device.selection.mockRejectedValue(new Error("no motor"))
  expect(await tryCopyTextWithHaptic("12,500.00", { target: "amount", feedback: "selection" })).toBe(true)
  expect(device.impact).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(log).toHaveBeenCalledOnce())
})
