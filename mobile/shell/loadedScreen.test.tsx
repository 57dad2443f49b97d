import { createRequire } from "node:module"
import type { ReactElement } from "react"
import { expect, it, vi } from "vitest"
import { loadedScreen, loadScreensAhead } from "./loadedScreen"

vi.mock("react-native", () => ({ View: "div" }))

/** The one way to draw something in Node. Its types are not installed. */
const { renderToString } = createRequire(import.meta.url)("react-dom/server") as {
  readonly renderToString: (element: ReactElement) => string
}

it("a screen that was loaded ahead shows at once when it is first opened", async () => {
  const Screen = loadedScreen(async () => ({ default: () => "诉讼费" }), { draw: () => "…" })
  expect(renderToString(<Screen />)).toBe("…")
  await loadScreensAhead()
  expect(renderToString(<Screen />)).toBe("诉讼费")
})
