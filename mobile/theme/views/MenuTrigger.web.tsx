import { useId } from "react"
import { Pressable, StyleSheet, View } from "react-native"
import type { MenuTriggerProps } from "./MenuTrigger"

/** A page may not hold a button inside a button, so the face lies under the one that counts. */
export function MenuTrigger({
  ref,
  accessibilityLabel,
  expanded,
  onPress,
  className,
  style,
  children
}: MenuTriggerProps) {
  const face = useId()
  const name = accessibilityLabel === undefined ? { "aria-labelledby": face } : { accessibilityLabel }
  return (
    <View ref={ref} className={className ?? ""} style={style ?? null}>
      <div id={face} inert aria-hidden>
        {children}
      </div>
      <Pressable
        {...name}
        accessibilityRole="button"
        aria-haspopup="menu"
        aria-expanded={expanded}
        onPress={onPress}
        className="rounded-full"
        style={StyleSheet.absoluteFill}
      />
    </View>
  )
}
