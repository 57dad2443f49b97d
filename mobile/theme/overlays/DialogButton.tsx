import { Pressable } from "react-native"
import { joinClasses } from "../joinClasses"
import { useAfterTyping } from "../presses/useAfterTyping"
import { AppText } from "../text/AppText"

/** One answer at the foot of a dialog. */
export function DialogButton({
  destructive = false,
  hint,
  label,
  onPress
}: {
  readonly label: string
  /** Read out by screen readers after the label. */
  readonly hint?: string | undefined
  readonly destructive?: boolean | undefined
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint={hint}
      onPress={useAfterTyping(onPress)}
      className="min-h-11 items-center justify-center rounded-full px-4 active:bg-subtle"
    >
      <AppText
        className={joinClasses(
          "text-center font-orvel-medium text-base",
          destructive && "text-danger-foreground"
        )}
      >
        {label}
      </AppText>
    </Pressable>
  )
}
