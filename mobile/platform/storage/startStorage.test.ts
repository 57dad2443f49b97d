import { expect, it, vi } from "vitest"

const written: Array<string> = []
vi.doMock("expo-linking", () => ({ getLinkingURL: () => null }))
vi.doMock("expo-secure-store", () => ({ setItem: (_key: string, text: string) => written.push(text) }))
const { startStorage } = await import("./startStorage.ts")

it("writes the same text only once, unless it was forgotten", () => {
  for (const text of ["a", "a", "b", "b"]) startStorage.write(text)
  startStorage.forget()
  startStorage.write("b")
  expect(written).toEqual(["a", "b", "", "b"])
})
