import { expect, it } from "vitest"
import { readableText } from "./readableText.ts"

it.each([
  [" 借条 ", "借条"],
  [500000, "500000"],
  [0, "0"],
  [["贺临川", { name: "沈采薇", id: "p-2" }], "贺临川、沈采薇"],
  [{ title: " ", text: "二审" }, "二审"],
  [{ entity: "贺临川", note: "本所现委托人", projectId: "p-1", kind: "party" }, "贺临川，本所现委托人"],
  [{ value: 5, unit: "万元" }, "5万元"],
  [{ value: "约 5", unit: "万元" }, "约 5万元"],
  [{ value: "5万元", unit: "万元" }, "5万元"],
  [{ value: "300万", unit: "美元" }, "300万美元"],
  [{ value: "五十万", unit: "万元" }, "五十万元"],
  [{ id: "p-1", open: true }, undefined],
  [" ", undefined],
  [null, undefined],
  [true, undefined],
  [Number.NaN, undefined],
  [[], undefined]
])("%j says %j", (value, text) => {
  expect(readableText(value)).toBe(text)
})

it("says nothing of what is nested without end", () => {
  const nested = JSON.parse(`${"[".repeat(100_000)}"甲"${"]".repeat(100_000)}`)
  expect(readableText([nested, "乙"])).toBe("乙")
})
