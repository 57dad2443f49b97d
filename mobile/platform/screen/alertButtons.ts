import { holdRestart } from "../device/unfinishedWork"
import { withTurningSignsSeen } from "./turningSigns"

export interface AlertButton {
  readonly text: string
  readonly style?: "default" | "cancel" | "destructive"
  readonly onPress?: () => void
}

/** An alert that is on the screen or waits for its turn. */
export interface QueuedAlert {
  readonly title: string
  readonly message: string | undefined
  readonly buttons: ReadonlyArray<AlertButton>
  /** To be called when the user has answered. Until then the app does not start anew by itself: the alert would be lost. */
  readonly letGo: () => void
}

export const queuedAlert = (
  title: string,
  message?: string,
  buttons?: ReadonlyArray<AlertButton>
): QueuedAlert => ({
  title: withTurningSignsSeen(title),
  message: message && withTurningSignsSeen(message),
  // An alert without buttons still needs one to close it.
  buttons: buttons?.length ? buttons : [{ text: "知道了" }],
  letGo: holdRestart("没看过的提示")
})

/**
 * The button that going back stands for: the one that cancels, or the only one. Without such a button the user
 * has to choose.
 */
export const backingOut = (buttons: ReadonlyArray<AlertButton>): AlertButton | undefined =>
  buttons.length === 1 ? buttons[0] : buttons.find((button) => button.style === "cancel")
