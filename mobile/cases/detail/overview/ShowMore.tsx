import { Pressable } from "react-native"
import { AppText } from "../../../theme/text/AppText"

/** A case may have a thousand dates. To draw all of them at once would hold up a phone for half a minute. */
export const DRAWN_AT_ONCE = 50

/** A button in place of the rows that are not drawn yet. Draws nothing if there are none. */
export function ShowMore({ hidden, onPress }: { readonly hidden: number; readonly onPress: () => void }) {
  if (hidden <= 0) return null
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      // Clear of the boxes to tick: after a press, a row takes the button's place, and a second tap would meet that row.
      className="mx-12 min-h-11 justify-center self-center px-4 active:opacity-60"
    >
      <AppText className="text-center text-sm text-foreground-muted">{`显示更多（还有 ${hidden} 件）`}</AppText>
    </Pressable>
  )
}
