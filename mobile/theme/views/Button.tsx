import { Pressable } from "react-native"
import { joinClasses } from "../joinClasses"
import { useAfterTyping } from "../presses/useAfterTyping"
import { AppText } from "../text/AppText"

const LOOKS = {
  /** For the one action that a screen or a dialog is there for. */
  primary: { button: "bg-primary", label: "text-primary-foreground" },
  quiet: { button: "bg-subtle", label: "text-foreground" },
  /** For a button beside the primary one, to put something off or decline it. */
  aside: { button: "bg-subtle", label: "font-orvel-medium text-foreground-secondary" },
  danger: { button: "bg-danger", label: "text-danger-foreground" }
} as const

const DISABLED = { button: "bg-subtle-strong", label: "text-foreground-muted" }

interface ButtonProps {
  readonly label: string
  /** What a screen reader says, where the label alone would not be enough. */
  readonly spoken?: string | undefined
  /** Read out by screen readers after the label. */
  readonly hint?: string | undefined
  readonly onPress: () => void
  readonly look?: keyof typeof LOOKS | undefined
  /** To be set while the action is running too, so that a second press does nothing. */
  readonly disabled?: boolean | undefined
  readonly className?: string | undefined
}

export function Button({
  className,
  disabled = false,
  hint,
  label,
  look = "primary",
  onPress,
  spoken
}: ButtonProps) {
  const classes = disabled ? DISABLED : LOOKS[look]
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={spoken}
      accessibilityHint={hint}
      disabled={disabled}
      onPress={useAfterTyping(onPress, disabled)}
      className={joinClasses(
        "min-h-11 items-center justify-center rounded-full px-5 py-2.5 active:opacity-70",
        classes.button,
        className
      )}
    >
      <AppText
        textBreakStrategy="balanced"
        className={joinClasses("text-center font-orvel-bold text-base web:text-balance", classes.label)}
      >
        {label}
      </AppText>
    </Pressable>
  )
}
