import { describe, expect, it } from "vitest"
import {
  centsInput,
  formatCnyBalance,
  formatCnyCents,
  optionalCents,
  optionalInputCents,
  parseCnyToCents
} from "./cents"
import { nonNegativeNumber, optionalNumber, requiredNumber } from "./sceneInput"

const INVALID = "CNY amount is invalid"
const OUT_OF_RANGE = "CNY amount is outside the supported range"

describe("parseCnyToCents", () => {
  it.each([
    ["1,234.5", 123_450],
    ["１２３４．５６", 123_456],
    ["100。5", 10_050],
    ["\u3000 88 \n", 8800],
    ["0.5", 50],
    // Before the digits behind the point are typed.
    ["5.", 500],
    // 0.29 × 100 is 28.999999999999996 in floating point.
    ["0.29", 29],
    ["90000000000", 9_000_000_000_000],
    ["90,000,000,000.00", 9_000_000_000_000],
    ["３．５万", 3_500_000],
    ["12.3456万元", 12_345_600],
    ["1,500万", 1_500_000_000],
    ["5千万2000", 5_000_200_000],
    ["3百万", 300_000_000],
    ["5万2000", 5_200_000],
    ["5万2,000.5元", 5_200_050],
    ["3万500", 3_050_000],
    ["3万50", 3_005_000],
    ["3万5千", 3_500_000],
    ["1亿2000万", 12_000_000_000],
    ["1亿500万", 10_500_000_000],
    // As spoken: three ten-thousands and five thousands.
    ["3万5", 3_500_000],
    ["1亿5", 15_000_000_000]
  ])("reads %j", (text, cents) => {
    expect(parseCnyToCents(text)).toBe(cents)
  })

  it.each([
    ...[
      "",
      "01",
      "1,23",
      "1234,567",
      "1,234,56",
      ".5",
      "1.234",
      "¥100",
      "-5",
      "－5",
      "1 000",
      "1e3",
      "0x10",
      "万",
      "5万万",
      "1.23456789万",
      "3万50000",
      "3.5万2000",
      "3.5万5",
      "1亿5万",
      // Is it 100,002,000 or 120,000,000?
      "1亿2000",
      "1亿2千",
      "1千5百万"
    ].map((text) => [text, INVALID]),
    ["99999999999999", INVALID],
    ["0", OUT_OF_RANGE],
    ["0.00", OUT_OF_RANGE],
    ["90000000000.01", OUT_OF_RANGE],
    ["9999999999999", OUT_OF_RANGE],
    ["999,999,999,999,999,999,999", OUT_OF_RANGE]
  ])("refuses %j", (text, message) => {
    expect(() => parseCnyToCents(text)).toThrow(message)
  })

  it("takes a blank text and a zero for nothing where an amount may be left out", () => {
    expect([" ", "0", "0.00元", "8"].map(optionalInputCents)).toEqual([undefined, undefined, undefined, 800])
    expect(optionalCents("0")).toBe(0)
  })
})

describe("writing cents", () => {
  it.each([
    [0, "¥0.00", "0"],
    [5, "¥0.05", "0.05"],
    [12_340, "¥123.40", "123.4"],
    [100_000_000, "¥1,000,000.00", "1000000"],
    [123_456_789, "¥1,234,567.89", "1234567.89"],
    [Number.MAX_SAFE_INTEGER, "¥90,071,992,547,409.91", "90071992547409.91"]
  ])("%d", (cents, display, input) => {
    expect(formatCnyCents(cents)).toBe(display)
    expect(centsInput(cents)).toBe(input)
  })

  it("shows a balance below zero, but never takes one for an amount", () => {
    expect(formatCnyBalance(-25_000_000)).toBe("-¥250,000.00")
    for (const cents of [-1, 0.5, Number.NaN, 2 ** 53]) {
      expect(() => formatCnyCents(cents)).toThrow("CNY cents are invalid")
    }
  })
})

describe("number fields", () => {
  it.each([
    [" 3.5 ", 3.5],
    [".5", 0.5],
    ["5.", 5],
    ["1e2", 100]
  ])("read %j", (text, value) => {
    expect(nonNegativeNumber(text, "天数", "天")).toBe(value)
  })

  it.each(["-1", "0x10", "Infinity", "1e999", "1,00", "1.2.3", ".", "三"])("refuse %j", (text) => {
    expect(() => nonNegativeNumber(text, "天数", "天")).toThrow("天数格式不正确")
  })

  it("take a blank text as the field wants it, and fractions only where they make sense", () => {
    expect(nonNegativeNumber("", "天数", "天")).toBe(0)
    expect(optionalNumber(" ", "天数", "天")).toBeUndefined()
    expect(() => requiredNumber("  ", "天数", "天")).toThrow("请填写天数")
    expect(requiredNumber("3.0", "天数", "天", true)).toBe(3)
    expect(() => requiredNumber("3.5", "天数", "天", true)).toThrow("天数格式不正确")
  })
})
