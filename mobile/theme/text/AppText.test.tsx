import { createRequire } from "node:module"
import type { ReactElement } from "react"
import { expect, it, vi } from "vitest"
import { AppText } from "./AppText"

vi.mock("react-native", () => ({ Text: "p", View: "div" }))

/** The one way to draw something in Node. Its types are not installed. */
const { renderToStaticMarkup } = createRequire(import.meta.url)("react-dom/server") as {
  readonly renderToStaticMarkup: (element: ReactElement) => string
}

it.each([
  ["合同\u202efdp.apk", "合同\\u202efdp.apk"],
  ["\u200f5%~10%", "\\u200f5%~10%"],
  // Marks that come along with copied numbers, and marks that join several emoji into one picture.
  ["\u202a+86 138\u202c 👨‍👩‍👧 ✔️", "\u202a+86 138\u202c 👨‍👩‍👧 ✔️"]
])("%j reads %s wherever it stands", (name, read) => {
  const text = renderToStaticMarkup(
    <AppText>
      附件：{name}，{[name]}
    </AppText>
  )
  expect(text).toContain(`附件：${read}，${read}`)
})
