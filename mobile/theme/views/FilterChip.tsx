import { Pressable } from "react-native"
import { joinClasses } from "../joinClasses"
import { chosenState } from "../pickers/chosenState"
import { AppText } from "../text/AppText"
import { useTouchTargetHitSlop } from "../touchTarget"

/** Narrows a list to one kind of entry, and says how many of these there are. */
export function FilterChip({
  count,
  isChosen,
  label,
  onPress
}: {
  readonly label: string
  readonly count?: number | undefined
  readonly isChosen: boolean
  readonly onPress: () => void
}) {
  const touchTarget = useTouchTargetHitSlop()
  const text = isChosen ? "text-screen" : "text-foreground-muted"
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={count === undefined ? label : `${label} ${count}`}
      {...chosenState(isChosen)}
      onPress={onPress}
      {...touchTarget}
      className={joinClasses(
        "flex-row items-center gap-1.5 rounded-full px-4 py-2 active:opacity-60",
        isChosen ? "bg-foreground" : "bg-subtle"
      )}
    >
      <AppText className={`font-orvel-medium text-sm ${text}`}>{label}</AppText>
      {count !== undefined && (
        // Only a chosen chip has a paler count: the text of the others is muted already.
        <AppText className={joinClasses("text-sm tabular-nums", text, isChosen && "opacity-75")}>
          {count}
        </AppText>
      )}
    </Pressable>
  )
}
