import { expect, it, vi } from "vitest"
import { setAccountSession } from "../account/accountSession"
import { unfinishedWork } from "../platform/device/unfinishedWork"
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

it("keeps the forms through an expired sign-in, and shows them to nobody else", async () => {
  const signIn = (id: string) =>
    setAccountSession({
      phase: "signedIn",
      token: id,
      tokenKind: "account",
      expiresAt: null,
      user: { id, phone: "13800138000" }
    })
  await signIn("shen")
  updateCalculatorForm("labor", (form) => changeField("labor", form, "monthlyWage", "10000"))
  await setAccountSession({ phase: "signedOut" })
  await signIn("shen")
  expect(getCalculatorForm("labor")["monthlyWage"]).toBe("10000")
  await signIn("lu")
  expect(isPristine("labor", getCalculatorForm("labor"))).toBe(true)
})

it("keeps the app from starting anew while a form is filled in, but not overnight, nor once she has signed out", async () => {
  const fillIn = () =>
    updateCalculatorForm("court", (form) => changeField("court", form, "claimAmount", "300000"))
  fillIn()
  expect(unfinishedWork()).toEqual(["计算器里填的内容"])
  resetCalculatorForm("court")
  expect(unfinishedWork()).toEqual([])
  fillIn()
  await setAccountSession({ phase: "signedOut", hasExpired: true })
  expect(unfinishedWork()).toEqual(["计算器里填的内容"])
  await setAccountSession({ phase: "signedOut" })
  expect(unfinishedWork()).toEqual([])
  fillIn()
  vi.spyOn(Date, "now").mockReturnValue(Date.now() + 13 * 60 * 60_000)
  expect(unfinishedWork()).toEqual([])
})
