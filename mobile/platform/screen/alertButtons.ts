export interface AlertButton {
  readonly text: string
  readonly style?: "default" | "cancel" | "destructive"
  readonly onPress?: () => void
}

/** An alert without buttons still needs one to close it. */
export const alertButtons = (buttons: ReadonlyArray<AlertButton> | undefined): ReadonlyArray<AlertButton> =>
  buttons?.length ? buttons : [{ text: "知道了" }]

/**
 * The button that going back stands for: the one that cancels, or the only one. Without such a button the user
 * has to choose.
 */
export const backingOut = (buttons: ReadonlyArray<AlertButton>): AlertButton | undefined =>
  buttons.length === 1 ? buttons[0] : buttons.find((button) => button.style === "cancel")
