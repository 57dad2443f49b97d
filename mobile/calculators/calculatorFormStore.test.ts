import { expect, it } from "vitest"
import {
  getCalculatorForm,
  resetCalculatorForm,
  subscribeToCalculatorForms,
  updateCalculatorForm
} from "./calculatorFormStore"
import { changeField, isPristine } from "./sceneRegistry"

it("keeps each scene's form until it is reset, and tells of changes only", () => {
  let notified = 0
  const unsubscribe = subscribeToCalculatorForms(() => notified++)

  const untouched = getCalculatorForm("court")
  expect(getCalculatorForm("court")).toBe(untouched)
  expect(notified).toBe(0)

  updateCalculatorForm("labor", (form) => changeField("labor", form, "monthlyWage", "10000"))
  expect(notified).toBe(1)
  expect(getCalculatorForm("labor")["monthlyWage"]).toBe("10000")
  // Screens compare by identity: another scene's edit must not redraw this one.
  expect(getCalculatorForm("court")).toBe(untouched)

  resetCalculatorForm("labor")
  expect(isPristine("labor", getCalculatorForm("labor"))).toBe(true)
  expect(notified).toBe(2)

  unsubscribe()
  resetCalculatorForm("labor")
  expect(notified).toBe(2)
})
