import { expect, it } from "vitest"
import { formatRevenueAmount, revenueTiles } from "./revenueTiles"

it.each([
  [40, "0"],
  [60, "1元"],
  [999_950, "10000元"],
  [1_000_000, "1万"],
  [1_250_000, "1.3万"],
  [99_999_999, "100万"],
  [-500, "0"],
  [Number.NaN, "0"]
])("%d cents read %s", (cents, expected) => {
  const { unit, value } = formatRevenueAmount(cents)
  expect(value + (unit ?? "")).toBe(expected)
})

it("only what is overdue is red, however little", () => {
  const summary = {
    asOf: "",
    currency: "CNY",
    monthPaidCents: 100,
    pendingCents: 100,
    overdueCents: 1,
    hasAny: true
  }
  expect(revenueTiles(summary, 0).map(({ danger }) => danger)).toEqual([false, false, true])
  expect(revenueTiles(null, 0).map(({ amount, danger }) => amount ?? danger)).toEqual([false, false, false])
})

it.each([
  [new Date(2026, 0, 31, 23, 59), null],
  [new Date(2026, 1, 1), "1"]
])("what was received by %s is shown in February as %s", (asOf, expected) => {
  const summary = {
    asOf: asOf.toISOString(),
    currency: "CNY",
    monthPaidCents: 100,
    pendingCents: 200,
    overdueCents: 0,
    hasAny: true
  }
  const [paid, pending] = revenueTiles(summary, new Date(2026, 1, 28).getTime())
  expect(paid?.amount?.value ?? null).toBe(expected)
  expect(pending?.amount?.value).toBe("2")
})
