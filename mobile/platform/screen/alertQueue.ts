import { makeListeners } from "@quarnix/shared/listeners"
import { holdRestart } from "../device/unfinishedWork"
import { withTurningSignsSeen } from "./turningSigns"

// What the user is asked and told, one alert after the other. Each platform shows the first of them in its own way.

export interface AlertButton {
  readonly text: string
  readonly style?: "default" | "cancel" | "destructive"
  readonly onPress?: () => void
}

/** An alert that is on the screen or waits for its turn. */
export interface QueuedAlert {
  /** Tells apart two alerts that say the same. */
  readonly key: number
  readonly title: string
  readonly message: string | undefined
  readonly buttons: ReadonlyArray<AlertButton>
  /** True if the screen below may be another one than when the alert came. The message then says so. */
  readonly isFromBefore?: boolean
  /** To be called when the user has answered. Until then the app does not start anew by itself: the alert would be lost. */
  readonly letGo: () => void
}

let alerts: ReadonlyArray<QueuedAlert> = []
let lastKey = 0
/** True while nobody is signed in, and no alert may be shown. */
let isWithheld = false
const { subscribe, tell } = makeListeners()

export const subscribeToAlerts = subscribe

/** The alert to show now. */
export const firstAlert = (): QueuedAlert | undefined => (isWithheld ? undefined : alerts[0])

/** Shows a question or a message over everything. At most three buttons, the main one last; a mere message needs none. */
export type ShowAlert = (title: string, message?: string, buttons?: ReadonlyArray<AlertButton>) => void

export const showAlert: ShowAlert = (title, message, buttons) => {
  const alert = {
    key: ++lastKey,
    title: withTurningSignsSeen(title),
    message: message && withTurningSignsSeen(message),
    // An alert without buttons still needs one to close it.
    buttons: buttons?.length ? buttons : [{ text: "知道了" }],
    letGo: holdRestart("没看过的提示")
  }
  alerts = [...alerts, alert]
  tell()
}

/**
 * To be called when a link leads to another screen: the open alerts stay over it, and would seem to be about that screen. `note`
 * says where they came from.
 */
export const noteInAlerts = (note: string): void => {
  alerts = alerts.map((alert) =>
    alert.isFromBefore
      ? alert
      : {
          ...alert,
          isFromBefore: true,
          message: [alert.message, withTurningSignsSeen(note)].filter(Boolean).join("\n\n")
        }
  )
  tell()
}

export const answerAlert = (alert: QueuedAlert, { onPress }: AlertButton): void => {
  // A second press while the alert closes must not answer the next one.
  if (alerts[0] !== alert) return
  alerts = alerts.slice(1)
  alert.letGo()
  tell()
  onPress?.()
}

/**
 * The button that going back stands for: the one that cancels, or the only one. Without such a button the user
 * has to choose.
 */
export const backingOut = (buttons: ReadonlyArray<AlertButton>): AlertButton | undefined =>
  buttons.length === 1 ? buttons[0] : buttons.find((button) => button.style === "cancel")

const withhold = (next: boolean) => {
  isWithheld = next
  tell()
}

/**
 * To be called when the user is signed out. What she is asked and told is not for whoever takes the phone next, so all
 * alerts wait until the returned function is called.
 */
export const withholdAlerts = (): (() => void) => {
  withhold(true)
  return () => withhold(false)
}
