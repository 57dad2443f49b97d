import { expect, it } from "vitest"
import { textFinder } from "./textFinder"

it.each([
  ["  ", ["转账记录.PDF", "借条 2026"]],
  [" 记录 ", ["转账记录.PDF"]],
  ["pdf", ["转账记录.PDF"]],
  ["录.Pdf", ["转账记录.PDF"]],
  ["2026", ["借条 2026"]]
])("%j finds %j", (query, found) => {
  expect(["转账记录.PDF", "借条 2026"].filter(textFinder(query))).toEqual(found)
})
