import { expect, it, vi } from "vitest"
import { makeScreenWorks } from "./screenWorks"

it("knows what is under way also for whoever comes back, and begins nothing twice", async () => {
  const works = makeScreenWorks()
  const arriving = Promise.withResolvers<void>()
  const work = vi.fn(() => arriving.promise)
  const running = works.run("卷宗.docx", work, () => undefined)
  void works.run("卷宗.docx", work, () => undefined)
  expect([works.isRunning("卷宗.docx"), works.isRunning("起诉状.docx")]).toEqual([true, false])
  expect(work).toHaveBeenCalledOnce()
  arriving.resolve()
  await running
  expect(works.isRunning("卷宗.docx")).toBe(false)
})

it("tells of no failure once the screen was left, and lets the same begin anew", async () => {
  const works = makeScreenWorks()
  const onFailure = vi.fn()
  const failing = Promise.withResolvers<void>()
  const first = works.run("a", () => failing.promise, onFailure)
  works.cancelAll()
  const second = works.run("a", () => new Promise(() => {}), onFailure)
  failing.reject(new Error("no connection"))
  await first
  expect(onFailure).not.toHaveBeenCalled()
  expect(works.isRunning("a")).toBe(true)
  void second
})
