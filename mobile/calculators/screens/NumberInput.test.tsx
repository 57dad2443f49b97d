import { createRequire } from "node:module"
import type { ReactElement } from "react"
import { expect, it, vi } from "vitest"
import { NumberInput } from "./NumberInput"

let type: (text: string) => void

vi.mock("react-native", () => ({
  TextInput: ({ onChangeText }: { readonly onChangeText: typeof type }) => {
    type = onChangeText
    return null
  }
}))

/** The one way to draw something in Node. Its types are not installed. */
const { renderToStaticMarkup } = createRequire(import.meta.url)("react-dom/server") as {
  readonly renderToStaticMarkup: (element: ReactElement) => string
}

it("a digit that is erased before the phone has drawn it stays erased", () => {
  const change = vi.fn()
  renderToStaticMarkup(<NumberInput value="69" keep={(text) => text} onChangeText={change} />)
  type("691")
  type("69")
  expect(change).toHaveBeenLastCalledWith("69")
})
