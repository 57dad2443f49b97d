import { expect, it } from "vitest"
import { expressionScene } from "./expressionScene"

it.each([
  ["１２０００×3＋（5000－800）／2", "38100", "12000×3+(5000-800)/2 = 38100"],
  ["￥5,000x3—800=", "14200", "¥5,000×3-800 = 14200"]
])("reads what other keyboards and calculators write: %s", (expression, primary, step) => {
  expect(expressionScene.calculate({ expression })).toMatchObject({ result: { primary, steps: [step] } })
})
