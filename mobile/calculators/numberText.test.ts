import { expect, it } from "vitest"
import { sanitizeNumberInput } from "./numberText"

it.each([
  ["１２.５。３", false, "12.53"],
  ["１２，３４５．６", true, "12,345.6"],
  ["¥1,234.5", true, "1,234.5"],
  ["¥1,234.5", false, "1234.5"],
  ["-5", false, "5"],
  ["0x10", false, "010"],
  ["标的额50万元", true, "500000"],
  ["３．５ 万", true, "35000"],
  ["1亿2000万元", true, "120000000"],
  ["3万5,000元", true, "35000"],
  ["5千万", true, "50000000"],
  ["5万", false, "5"],
  ["", true, ""]
])("a number field keeps of %j (commas: %s) %j", (text, commas, kept) => {
  expect(sanitizeNumberInput(text, commas)).toBe(kept)
})
