import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"

interface ComposerToolbarButtonProps {
  /** Without label and chevron it is a circle. */
  readonly label?: string
  readonly icon?: SymbolName
  /** Drawn in place of the icon. */
  readonly iconNode?: ReactNode
  readonly variant?: "default" | "primary" | "danger"
  /** True if what the button stands for is open or in force. */
  readonly isActive?: boolean
  readonly hasChevron?: boolean
  readonly disabled?: boolean
  readonly accessibilityLabel?: string
  readonly onPress: () => void
}

const look = ({ disabled, isActive, variant }: ComposerToolbarButtonProps) => {
  if (variant === "danger") {
    return {
      button: "border-danger-border bg-danger",
      label: "text-foreground",
      icon: "accent-danger-foreground"
    }
  }
  if (variant === "primary") {
    return disabled
      ? {
          button: "border-border-subtle bg-subtle-strong",
          label: "text-foreground-muted",
          icon: "accent-icon-subtle"
        }
      : {
          button: "border-primary-foreground/20 bg-primary shadow-lg",
          label: "text-primary-foreground",
          icon: "accent-primary-foreground"
        }
  }
  return {
    button: isActive ? "border-border bg-subtle-strong" : "border-border-subtle bg-subtle",
    label: "text-foreground",
    icon: "accent-icon"
  }
}

/** A capsule with a border, for a row that holds several. */
export function ComposerToolbarButton(props: ComposerToolbarButtonProps) {
  const { disabled = false, hasChevron = true, icon, iconNode, label, onPress } = props
  const classes = look(props)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={props.accessibilityLabel ?? label}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "h-11 max-w-[172px] flex-row items-center justify-center gap-2 rounded-full border active:opacity-70",
        label || hasChevron ? "px-3.5" : "w-11",
        classes.button,
        disabled && "opacity-55"
      )}
    >
      {iconNode ? (
        <View className="h-4 w-4 items-center justify-center">{iconNode}</View>
      ) : (
        icon && <SymbolView name={icon} size={16} tintColorClassName={classes.icon} />
      )}
      {label && (
        <AppText
          numberOfLines={1}
          className={joinClasses("shrink text-center font-orvel-bold text-sm", classes.label)}
        >
          {label}
        </AppText>
      )}
      {hasChevron && <SymbolView name="chevron.down" size={11} tintColorClassName={classes.icon} />}
    </Pressable>
  )
}
