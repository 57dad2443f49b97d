import type { ComponentRef, ReactNode, Ref } from "react"
import { Pressable, type StyleProp, View, type ViewStyle } from "react-native"
import { useTouchTargetHitSlop } from "../../touchTarget"

export interface MenuTriggerProps {
  /** The view beside which the menu opens. */
  readonly ref: Ref<ComponentRef<typeof View>>
  readonly accessibilityLabel: string | undefined
  readonly expanded: boolean
  readonly onPress: () => void
  readonly className: string | undefined
  readonly style: StyleProp<ViewStyle>
  /** The face of the button. Where it looks like a control, it takes no touches of its own. */
  readonly children: ReactNode
}

export function MenuTrigger({ expanded, className, style, children, ...button }: MenuTriggerProps) {
  const touchTarget = useTouchTargetHitSlop()
  return (
    <Pressable
      {...button}
      {...touchTarget}
      accessibilityRole="button"
      aria-expanded={expanded}
      className={className ?? ""}
      style={style ?? null}
    >
      <View pointerEvents="none" importantForAccessibility="no-hide-descendants">
        {children}
      </View>
    </Pressable>
  )
}
