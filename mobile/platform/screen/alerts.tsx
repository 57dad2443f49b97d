import type { ComponentType } from "react"
import { Alert } from "react-native"
import { appState } from "../device/appState"
import {
  type AlertButton,
  answerAlert,
  backingOut,
  firstAlert,
  type QueuedAlert,
  subscribeToAlerts
} from "./alertQueue"

export { noteInAlerts, showAlert, withholdAlerts } from "./alertQueue"

// Android has room for one alert. When the next one comes, Android closes the open one and reports that the user has backed
// out of it. An alert that comes while another app is in front is never shown.

/** The alert that Android was given last, until it is answered. */
let shown: QueuedAlert | undefined

/** Another object each time that Android is given an alert. What it reports of an earlier one does not count. */
let turn = {}

/** How long an alert is new. No double tap takes longer, and nobody has read an alert this soon. */
const DOUBLE_TAP_MS = 350

/** Runs while the alert is new. A busy app hears late of taps, but it hears of a tap and of this timer's end in their order. */
let newness: ReturnType<typeof setTimeout> | undefined

/**
 * Whether an alert has only just been given to Android, which takes a moment to show it. A finger that comes down by now was
 * meant for what was there before, whether it reaches the app or the alert.
 */
export const isAlertNew = (): boolean => newness !== undefined

const isAway = () => appState.current() === "background"

const give = (alert: QueuedAlert) => {
  const { buttons, message, title } = alert
  const own = {}
  turn = own
  clearTimeout(newness)
  newness = setTimeout(() => (newness = undefined), DOUBLE_TAP_MS)
  const answer = (button: AlertButton) => {
    if (turn !== own) return
    // Android has closed a new alert, which nobody can have read: it is shown again.
    if (isAlertNew()) return give(alert)
    shown = undefined
    answerAlert(alert, button)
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

/** Android closes an open alert only for the next one. */
const closeShown = () => {
  turn = {}
  Alert.alert("请先登录梧岚。", undefined, [{ text: "知道了" }], { cancelable: true })
}

const showFirst = () => {
  if (isAway()) return
  const first = firstAlert()
  if (first) give(first)
  else if (shown) closeShown()
  shown = first
}

subscribeToAlerts(() => {
  if (firstAlert() !== shown) showFirst()
})

// Android may have lost the open alert while the user was away, so it is shown again.
appState.subscribe(showFirst)

interface AlertHostProps {
  /** Called with each alert as soon as it is drawn. The returned function is called before the alert goes. */
  readonly onShow: (alert: Element) => () => void
}

/** Draws alerts on a platform that has none of its own. To be put once into the root of the app. */
export const AlertHost: ComponentType<AlertHostProps> = () => null
