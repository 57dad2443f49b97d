import { expect, it } from "vitest"
import { rowsOnce } from "./rowsOnce"

it("shows what a computer sends twice once, and keeps a list that is fine as it is", () => {
  expect(rowsOnce(["b", "a", "b", "b", "c"], String)).toEqual(["b", "a", "c"])
  const fine = ["b", "a"]
  expect(rowsOnce(fine, String)).toBe(fine)
})
