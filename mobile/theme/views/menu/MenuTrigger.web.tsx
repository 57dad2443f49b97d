import { useId } from "react"
import { Pressable, View, type ViewStyle } from "react-native"
import { MIN_TOUCH_TARGET } from "../../touchTarget"
import type { MenuTriggerProps } from "./MenuTrigger"

/** Covers the face, and reaches beyond it if that is too small for a finger. Only browsers understand such a formula. */
const EDGE = `min(0px, 50% - ${MIN_TOUCH_TARGET / 2}px)` as unknown as number
const OVER_FACE: ViewStyle = { position: "absolute", top: EDGE, right: EDGE, bottom: EDGE, left: EDGE }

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
        style={OVER_FACE}
      />
    </View>
  )
}
