import type { ComponentType } from "react"
import { Alert } from "react-native"
import { alertButtons, backingOut, type AlertButton } from "./alertButtons"
import { withTurningSignsSeen } from "./turningSigns"

/** Shows a question or a message over everything. At most three buttons, the main one last; a mere message needs none. */
export type ShowAlert = (title: string, message?: string, buttons?: ReadonlyArray<AlertButton>) => void

export const showAlert: ShowAlert = (title, message, buttons) => {
  const shown = alertButtons(buttons)
  const back = backingOut(shown)
  Alert.alert(withTurningSignsSeen(title), message && withTurningSignsSeen(message), [...shown], {
    cancelable: back !== undefined,
    onDismiss: () => back?.onPress?.()
  })
}

/** Stands once in the root of the app, where a platform without alerts of its own draws them. */
export const AlertHost: ComponentType = () => null
