import type { ComponentType, ReactNode } from "react"
import type { ScrollViewProps } from "react-native"
import {
  KeyboardAwareScrollView as NativeScrollView,
  KeyboardProvider
} from "react-native-keyboard-controller"

/** Follows the software keyboard for everything inside. The app draws under the status bar. */
export const KeyboardTracking: ComponentType<{ readonly children: ReactNode }> = ({ children }) => (
  <KeyboardProvider statusBarTranslucent>{children}</KeyboardProvider>
)

interface KeyboardAwareScrollViewProps extends ScrollViewProps {
  /** How much room stays between the field that is typed in and the keyboard. */
  readonly bottomOffset: number
}

/** Never leaves the field that is typed in behind the keyboard. */
export const KeyboardAwareScrollView: ComponentType<KeyboardAwareScrollViewProps> = NativeScrollView
