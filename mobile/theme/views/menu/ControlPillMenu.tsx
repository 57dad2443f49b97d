import { cloneElement, isValidElement, type ReactElement, type ReactNode } from "react"
import { haptics } from "../../../platform/screen/haptics"
import { AndroidAnchoredMenu, type MenuProps } from "./AndroidAnchoredMenu"

interface ControlPillMenuProps extends MenuProps {
  /** True for a trigger that keeps its own press, and opens the menu when it is held. */
  readonly shouldOpenOnLongPress?: boolean | undefined
  readonly longPressHapticStyle?: "light" | "medium" | "heavy" | undefined
  /** The trigger. */
  readonly children: ReactNode
}

interface TriggerProps {
  readonly accessibilityLabel?: string
  readonly label?: string
  readonly onLongPress?: () => void
}

export function ControlPillMenu({
  shouldOpenOnLongPress = false,
  longPressHapticStyle = "medium",
  accessibilityLabel,
  children,
  ...menu
}: ControlPillMenuProps) {
  const trigger: ReactElement<TriggerProps> | null = isValidElement<TriggerProps>(children) ? children : null
  if (shouldOpenOnLongPress && trigger) {
    return (
      <AndroidAnchoredMenu {...menu}>
        {(open) =>
          cloneElement(trigger, {
            onLongPress: () => {
              // On a phone without haptics this rejects, and the menu still opens.
              haptics.impact(longPressHapticStyle).catch(() => {})
              open()
            }
          })
        }
      </AndroidAnchoredMenu>
    )
  }
  const name = accessibilityLabel ?? trigger?.props.accessibilityLabel ?? trigger?.props.label ?? menu.title
  return (
    <AndroidAnchoredMenu {...menu} accessibilityLabel={name}>
      {children}
    </AndroidAnchoredMenu>
  )
}
