import { afterEach, describe, expect, it, vi } from "vitest"
import { answerConfirmDialog, confirmQuestion, type ConfirmRequest, showConfirmDialog } from "./confirmDialog"
import {
  currentOverlays,
  newOverlayId,
  removeOverlay,
  showOverlay,
  subscribeToOverlays
} from "./overlayRegistry"
import { hostTopToasts, showTopToast } from "./topToast"

describe("top toast", () => {
  afterEach(() => void vi.useRealTimers())

  it("gives a toast its full time, whatever it replaces", () => {
    vi.useFakeTimers()
    let shown: string | null = null
    const end = hostTopToasts((message) => (shown = message))
    showTopToast("已复制")
    vi.advanceTimersByTime(1000)
    showTopToast("已保存")
    vi.advanceTimersByTime(1499)
    expect(shown).toBe("已保存")
    vi.advanceTimersByTime(1)
    expect(shown).toBe(null)
    end()
    showTopToast("没有人看见")
    expect(shown).toBe(null)
  })
})

const question = (title: string, callbacks: Partial<ConfirmRequest> = {}): ConfirmRequest => ({
  title,
  confirmText: "删除",
  onConfirm: () => {},
  ...callbacks
})
const host = () => {
  const screen: { request: ConfirmRequest | null; end: () => void } = { request: null, end: () => {} }
  screen.end = confirmQuestion.host((request) => (screen.request = request))
  return screen
}

describe("confirm dialog", () => {
  it("is gone before its callback asks the next question", () => {
    const screen = host()
    const next = question("同时删除文件？")
    const first = question("删除会话？", { onConfirm: () => showConfirmDialog(next) })
    showConfirmDialog(first)
    answerConfirmDialog(first, "confirm")
    expect(screen.request).toBe(next)
    screen.end()
  })

  it("is gone when its callback throws, and a second press does not run it again", () => {
    const screen = host()
    const onConfirm = vi.fn(() => {
      throw new Error("offline")
    })
    const request = question("删除会话？", { onConfirm })
    showConfirmDialog(request)
    expect(() => answerConfirmDialog(request, "confirm")).toThrow("offline")
    expect(screen.request).toBe(null)
    answerConfirmDialog(request, "confirm")
    expect(onConfirm).toHaveBeenCalledOnce()
    screen.end()
  })

  it("gives way to a newer question without answering the old one", () => {
    const screen = host()
    const onCancel = vi.fn()
    const old = question("删除会话？", { onCancel })
    const newer = question("先把会话加入案件")
    showConfirmDialog(old)
    showConfirmDialog(newer)
    answerConfirmDialog(old, "cancel")
    expect(onCancel).not.toHaveBeenCalled()
    expect(screen.request).toBe(newer)
    screen.end()
  })
})

it("keeps overlays in the order they came, and stays silent when nothing in one changed", () => {
  const redrawn = vi.fn()
  const end = subscribeToOverlays(redrawn)
  const [menu, dialog] = [newOverlayId(), newOverlayId()]
  const contents = () => [...currentOverlays().values()].map(({ content }) => content)
  showOverlay(menu, "menu")
  showOverlay(dialog, "dialog")
  showOverlay(menu, "longer menu")
  expect(contents()).toEqual(["longer menu", "dialog"])
  redrawn.mockClear()
  showOverlay(menu, "longer menu")
  expect(redrawn).not.toHaveBeenCalled()
  removeOverlay(menu)
  expect(contents()).toEqual(["dialog"])
  removeOverlay(dialog)
  end()
})
