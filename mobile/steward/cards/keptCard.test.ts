import { expect, it } from "vitest"
import { keptValues } from "../../kept/keptValues"
import { cardName } from "./keptCard"

it("what was answered on a card goes with it, and is not there on its next version", () => {
  const isAny = (_: unknown): _ is string => true
  const answeredOn = (version: number) => keptValues.get(cardName("office", { id: "fee", version }), isAny)
  keptValues.keep(cardName("office", { id: "fee", version: 1 }), "5,000")
  expect([answeredOn(1), answeredOn(2)]).toEqual(["5,000", undefined])
  keptValues.forget(cardName("office", { id: "fee", version: 1 }))
  expect(answeredOn(1)).toBeUndefined()
})
