import { Pressable } from "react-native"
import { AppText } from "../../../theme/text/AppText"

/** A case may have a thousand dates. To draw all of them at once would hold up a phone for half a minute. */
export const DRAWN_AT_ONCE = 50

/** Stands in the place of the rows that are not drawn yet. Nothing where there are none. */
export function ShowMore({ hidden, onPress }: { readonly hidden: number; readonly onPress: () => void }) {
  if (hidden <= 0) return null
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      // Never over the boxes to tick: its place is taken by a row, which a second tap would meet.
      className="mx-12 min-h-11 justify-center self-center px-4 active:opacity-60"
    >
      <AppText className="text-center text-sm text-foreground-muted">{`显示更多（还有 ${hidden} 件）`}</AppText>
    </Pressable>
  )
}
