import { expect, it } from "vitest"
import { expressionScene } from "./expressionScene"

it("reads what a Chinese keyboard writes", () => {
  expect(expressionScene.calculate({ expression: "１２０００×3＋（5000－800）／2" })).toMatchObject({
    result: { primary: "38100", steps: ["12000×3+(5000-800)/2 = 38100"] }
  })
})
