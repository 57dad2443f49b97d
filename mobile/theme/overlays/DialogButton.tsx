import { Pressable } from "react-native"
import { joinClasses } from "../joinClasses"
import { useAfterTyping } from "../presses/useAfterTyping"
import { AppText } from "../text/AppText"

/** One answer at the foot of a dialog. */
export function DialogButton({
  destructive = false,
  label,
  onPress
}: {
  readonly label: string
  readonly destructive?: boolean | undefined
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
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
