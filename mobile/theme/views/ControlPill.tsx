import { type ReactNode, useRef } from "react"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../icons/symbolIcons"
import { SymbolView } from "../icons/SymbolView"
import { joinClasses } from "../joinClasses"
import { useAfterTyping } from "../presses/useAfterTyping"
import { AppText } from "../text/AppText"

interface ControlPillProps {
  readonly variant?: "circle" | "primary" | "danger" | "neutral" | undefined
  readonly icon?: SymbolName | undefined
  /** Drawn in place of the icon. */
  readonly iconNode?: ReactNode
  readonly label?: string | undefined
  readonly accessibilityLabel?: string | undefined
  readonly disabled?: boolean | undefined
  readonly onPress?: (() => void) | undefined
  readonly onLongPress?: (() => void) | undefined
  /** True for a button that acts when the finger touches down, not when it leaves. */
  readonly activateOnPressIn?: boolean | undefined
  readonly className?: string | undefined
}

/** A browser reports the press that ends a touch up to this long after the finger has left. */
const RELEASE_PRESS_MS = 400

const CIRCLE = "h-11 w-11 items-center justify-center rounded-full"
const PILL = "h-11 flex-row items-center justify-center gap-2 rounded-full"

const look = (variant: ControlPillProps["variant"], labelled: boolean, disabled: boolean) => {
  switch (variant) {
    case "circle":
      return { pill: `${CIRCLE} bg-subtle`, icon: "accent-icon", label: "text-foreground" }
    case "danger":
      return { pill: `${CIRCLE} bg-danger`, icon: "accent-danger-foreground", label: "text-foreground" }
    case "primary": {
      const shape = labelled ? `${PILL} px-5` : CIRCLE
      return disabled
        ? { pill: `${shape} bg-subtle-strong`, icon: "accent-icon-subtle", label: "text-foreground-muted" }
        : { pill: `${shape} bg-primary`, icon: "accent-primary-foreground", label: "text-primary-foreground" }
    }
    default:
      return { pill: `${PILL} bg-subtle px-3.5`, icon: "accent-icon", label: "text-foreground" }
  }
}

/** A small round button, or a pill once it has a label. A caller's classes win over its own. */
export function ControlPill({
  variant = "circle",
  icon,
  iconNode,
  label,
  accessibilityLabel = label,
  disabled = false,
  onPress,
  onLongPress,
  activateOnPressIn = false,
  className
}: ControlPillProps) {
  const act = useAfterTyping(onPress, disabled)
  const firedOnTouch = useRef(false)
  const forgetting = useRef<ReturnType<typeof setTimeout>>(undefined)
  const classes = look(variant, Boolean(label), disabled)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      disabled={disabled}
      {...(onLongPress && { onLongPress })}
      className={joinClasses(classes.pill, className)}
      onPressIn={() => {
        if (!activateOnPressIn) return
        clearTimeout(forgetting.current)
        firedOnTouch.current = true
        act?.()
      }}
      onPressOut={() => {
        forgetting.current = setTimeout(() => (firedOnTouch.current = false), RELEASE_PRESS_MS)
      }}
      onPress={() => {
        if (firedOnTouch.current) firedOnTouch.current = false
        else act?.()
      }}
    >
      {iconNode ? (
        <View className="h-4 w-4 items-center justify-center">{iconNode}</View>
      ) : icon ? (
        <SymbolView name={icon} size={16} type="monochrome" tintColorClassName={classes.icon} />
      ) : null}
      {label ? (
        <AppText className={joinClasses("text-center font-orvel-bold text-xs", classes.label)}>
          {label}
        </AppText>
      ) : null}
    </Pressable>
  )
}
