import { expect, it } from "vitest"
import { formatRevenueAmount, type KeptFees, revenueTiles, shownFees } from "./revenueTiles"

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

const [kept, none] = [true, false].map((hasAny) => ({ answer: { hasAny }, isTooOld: false }))
const silent = { answer: null, isTooOld: false }
const old = { answer: null, isTooOld: true }

it.each<[string, ReadonlyArray<KeptFees | undefined>, ReturnType<typeof shownFees>]>([
  ["of the computer that keeps some", [none, silent, kept], { position: 2, others: 0 }],
  ["of the first of two, which are counted", [none, kept, kept], { position: 1, others: 1 }],
  ["as none where nobody keeps any", [old, none], { position: 1, others: 0 }],
  ["as not known while one has not told", [none, silent], null],
  ["as not known where nobody can tell", [old], null]
])("fees are shown %s", (_, computers, expected) => {
  expect(shownFees(computers as ReadonlyArray<KeptFees>)).toEqual(expected)
})
