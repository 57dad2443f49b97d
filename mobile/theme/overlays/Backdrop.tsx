import { Pressable, StyleSheet } from "react-native"

/** The area around a window, which closes it. Put it after the window's content, so that the keyboard reaches that first. */
export function Backdrop({
  label,
  onPress
}: {
  readonly label: string | undefined
  readonly onPress: () => void
}) {
  return (
    label !== undefined && (
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={label}
        onPress={onPress}
        style={StyleSheet.absoluteFill}
      />
    )
  )
}
