import { Pressable, StyleSheet } from "react-native"

/** Stands behind what lies over the screen, but after it, so that the keyboard's focus begins there. */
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
