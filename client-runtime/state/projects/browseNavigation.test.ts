import { expect, it } from "vitest"
import { canPreloadBrowsePath, createBrowseNavigationCoordinator } from "./browseNavigation.ts"

it("shows the folder that was opened last, whichever is listed first", async () => {
  const { invalidate, run } = createBrowseNavigationCoordinator()
  const shown: Array<string> = []
  const open = (path: string) => {
    const listing = Promise.withResolvers<string>()
    const end = run(
      () => listing.promise,
      (listed) => void shown.push(listed)
    )
    return { list: () => listing.resolve(path), fail: () => listing.reject(new Error(path)), end }
  }
  const [first, second, third] = [open("/a"), open("/b"), open("/c")]
  third.list()
  expect(await third.end).toBe(true)
  first.list()
  second.fail()
  expect(await Promise.all([first.end, second.end])).toEqual([false, false])

  const left = open("/d")
  invalidate()
  left.list()
  expect(await left.end).toBe(false)
  expect(shown).toEqual(["/c"])

  const broken = open("/e")
  broken.fail()
  await expect(broken.end).rejects.toThrow("/e")
})

it("lists nothing ahead while the computer is on its way", () => {
  expect((["available", "connecting", "connected"] as const).filter(canPreloadBrowsePath)).toEqual([
    "connected"
  ])
})
