import { afterEach, expect, it, vi } from "vitest"
import { files } from "./files"
import { sweepPhotographs } from "./offeredFiles"

afterEach(() => vi.restoreAllMocks())

it("a photograph that nothing has taken stays for a month", async () => {
  await files.write("cache/ImagePicker/借条.jpg", "a")
  const left = async () => (await files.list("cache/ImagePicker")).length
  const now = Date.now()
  const clock = vi.spyOn(Date, "now").mockReturnValue(now + 29 * 86_400_000)
  await sweepPhotographs()
  expect(await left()).toBe(1)
  clock.mockReturnValue(now + 31 * 86_400_000)
  await sweepPhotographs()
  expect(await left()).toBe(0)
})
