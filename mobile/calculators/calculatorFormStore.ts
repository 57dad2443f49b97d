import { makeListeners } from "@quarnix/shared/listeners"
import { useSyncExternalStore } from "react"
import { accountSession, getAccountUserId, subscribeAccountSession } from "../account/accountSession"
import { holdRestart } from "../platform/device/unfinishedWork"
import type { CalculatorForm, CalculatorSceneId } from "./scene"
import { defaultForm, isPristine } from "./sceneRegistry"

/**
 * What the user has typed into each scene. Forms outlive the screens and end with the app; nothing is stored.
 * A form is replaced and never altered, so that a screen sees by identity whether its own has changed.
 */
const forms = new Map<CalculatorSceneId, CalculatorForm>()
const { subscribe, tell } = makeListeners()

/**
 * For so long after the last change, no update empties the forms by itself. That is as long as a day in court. Overnight it ends, or
 * a lawyer who calculates every day would never get an update.
 */
const HELD_MS = 12 * 60 * 60_000

let mayRestart = () => {}
subscribe(() => {
  mayRestart()
  const isFilledIn = [...forms].some(([scene, form]) => !isPristine(scene, form))
  if (isFilledIn) mayRestart = holdRestart("计算器里填的内容", HELD_MS)
})

let owner = getAccountUserId()

// The forms outlive an expired sign-in of the same user. Another user begins with empty ones.
subscribeAccountSession(() => {
  const session = accountSession()
  // Who signs out herself is done with the forms. They no longer keep an update away, nor warn whoever opens another window.
  if (session.phase === "signedOut" && session.hasExpired !== true) mayRestart()
  const next = getAccountUserId()
  if (next === null || next === owner) return
  owner = next
  forms.clear()
  tell()
})

/** Calls back after every change of any form, until the returned function is called. */
export const subscribeToCalculatorForms = subscribe

/** The scene's form. The first read creates it without telling the listeners. */
export const getCalculatorForm = (scene: CalculatorSceneId): CalculatorForm => {
  const form = forms.get(scene) ?? defaultForm(scene)
  forms.set(scene, form)
  return form
}

const setCalculatorForm = (scene: CalculatorSceneId, form: CalculatorForm): void => {
  forms.set(scene, form)
  tell()
}

export const updateCalculatorForm = (
  scene: CalculatorSceneId,
  change: (form: CalculatorForm) => CalculatorForm
): void => setCalculatorForm(scene, change(getCalculatorForm(scene)))

export const resetCalculatorForm = (scene: CalculatorSceneId): void =>
  setCalculatorForm(scene, defaultForm(scene))

/** The scene's form for a screen, which draws again when this form is replaced. */
export const useCalculatorForm = (scene: CalculatorSceneId): CalculatorForm =>
  useSyncExternalStore(subscribeToCalculatorForms, () => getCalculatorForm(scene))
