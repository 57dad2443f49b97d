import type { ComponentType, ReactNode } from "react"
import type { ScrollViewProps } from "react-native"
import {
  KeyboardAvoidingView,
  KeyboardAwareScrollView as NativeScrollView,
  KeyboardProvider
} from "react-native-keyboard-controller"
import { withUniwind } from "uniwind"

/** Follows the software keyboard for everything inside. The app draws under the status bar. */
export const KeyboardTracking: ComponentType<{ readonly children: ReactNode }> = ({ children }) => (
  <KeyboardProvider statusBarTranslucent>{children}</KeyboardProvider>
)

/**
 * Ends above the software keyboard, also in a window of its own. With `KeyboardTracking` around the app such a window no
 * longer shrinks by itself, and React Native's own view of this kind only hears of keyboards over the app's first window.
 */
export const AboveKeyboard = withUniwind(KeyboardAvoidingView)

interface KeyboardAwareScrollViewProps extends ScrollViewProps {
  /** How much room stays between the field that is typed in and the keyboard. */
  readonly bottomOffset: number
}

/** A view that scrolls, and never leaves the field that is typed in behind the keyboard. */
export const KeyboardAwareScrollView: ComponentType<KeyboardAwareScrollViewProps> = NativeScrollView
