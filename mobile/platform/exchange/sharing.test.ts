import { expect, it, vi } from "vitest"

it("in a browser, who is sent an answer does not learn what its conversation is called", async () => {
  const share = vi.fn(async () => undefined)
  vi.stubGlobal("navigator", { share })
  const { sharing } = await import("./sharing.web.ts")
  await sharing.shareText("诉讼时效为三年。", "最低十八万能不能和解", new AbortController().signal)
  expect(share).toHaveBeenCalledExactlyOnceWith({ text: "诉讼时效为三年。" })
  vi.unstubAllGlobals()
})
