import type { ScrollViewProps } from "react-native"

/** A list is pulled from under the keyboard, and the first tap on a row already counts. */
export const listKeyboard: Pick<ScrollViewProps, "keyboardDismissMode" | "keyboardShouldPersistTaps"> = {
  keyboardDismissMode: "on-drag",
  keyboardShouldPersistTaps: "handled"
}
