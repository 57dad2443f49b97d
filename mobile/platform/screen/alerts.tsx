import type { ComponentType } from "react"
import { Alert } from "react-native"
import { appState } from "../device/appState"
import { backingOut, queuedAlert, type AlertButton, type QueuedAlert } from "./alertButtons"

/** Shows a question or a message over everything. At most three buttons, the main one last; a mere message needs none. */
export type ShowAlert = (title: string, message?: string, buttons?: ReadonlyArray<AlertButton>) => void

// Android has room for one alert. When the next one comes, Android closes the open one and reports that the user has backed
// out of it. An alert that comes while another app is in front is never shown. So alerts wait here for their turn.

/** The first one is on the screen, unless the user has left the app. */
let alerts: ReadonlyArray<QueuedAlert> = []

/** Another object each time that Android is given an alert. What it reports of an earlier one does not count. */
let shown: object | null = null
let shownAt = -Infinity

/** No double tap takes longer, and nobody has read an alert this soon. */
const DOUBLE_TAP_MS = 350

/**
 * Whether an alert has only just been given to Android, which takes a moment to show it. A finger that comes down by now was
 * meant for what was there before, whether it reaches the app or the alert.
 */
export const isAlertNew = (): boolean => performance.now() - shownAt < DOUBLE_TAP_MS

/** Nobody is signed in whom the alerts are for. */
let isWithheld = false

const isAway = () => appState.current() === "background"

/** Android closes an open alert only for the next one. */
const closeShown = () => {
  if (shown === null) return
  shown = null
  Alert.alert("请先登录梧岚。", undefined, [{ text: "知道了" }], { cancelable: true })
}

const showFirst = () => {
  const [alert] = alerts
  if (alert === undefined || isAway()) return
  if (isWithheld) return closeShown()
  const { buttons, message, title } = alert
  const own = {}
  shown = own
  shownAt = performance.now()
  const answer = ({ onPress }: AlertButton) => {
    if (shown !== own) return
    // Android has closed the alert all the same.
    if (isAlertNew()) return showFirst()
    shown = null
    alerts = alerts.slice(1)
    alert.letGo()
    onPress?.()
    if (shown === null) showFirst()
  }
  const back = backingOut(buttons)
  Alert.alert(
    title,
    message,
    buttons.map((button) => ({ ...button, onPress: () => answer(button) })),
    {
      cancelable: back !== undefined,
      // Android also closes the alert of an app that it removes from the screen. Nobody has answered that.
      onDismiss: () => back && !isAway() && answer(back)
    }
  )
}

export const showAlert: ShowAlert = (...asked) => {
  alerts = [...alerts, queuedAlert(...asked)]
  if (shown === null) showFirst()
}

/**
 * To be called when the user is signed out. What she is asked and told is not for whoever takes the phone next, so all
 * alerts wait until the returned function is called.
 */
export const withholdAlerts = (): (() => void) => {
  isWithheld = true
  showFirst()
  return () => {
    isWithheld = false
    showFirst()
  }
}

// Android may have lost the open alert while the user was away, so it is shown again.
appState.subscribe(showFirst)

/** Stands once in the root of the app, where a platform without alerts of its own draws them. */
export const AlertHost: ComponentType = () => null
