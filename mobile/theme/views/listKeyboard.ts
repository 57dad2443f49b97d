import type { ScrollViewProps } from "react-native"

/** Dragging a list closes the keyboard. A tap on a row counts even while the keyboard is open. */
export const listKeyboard: Pick<ScrollViewProps, "keyboardDismissMode" | "keyboardShouldPersistTaps"> = {
  keyboardDismissMode: "on-drag",
  keyboardShouldPersistTaps: "handled"
}
