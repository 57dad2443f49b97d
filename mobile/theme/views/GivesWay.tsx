import { type ReactNode, useState } from "react"
import { View } from "react-native"
import { outOfReach } from "../../platform/screen/outOfReach"

/** Shrinks so much more than its siblings that they keep their size until nothing is left of it. */
const BEFORE_ALL_OTHERS = 1000

/** The edges of a view are rounded to whole dots. */
const ROUNDING = 1

/**
 * For a part that a column can do without. Where the column is too low for all its parts, this one disappears as a whole before
 * the others shrink. The column itself has to be able to shrink, and so has the part that should stay longest.
 */
export function GivesWay({ children }: { readonly children: ReactNode }) {
  const [room, setRoom] = useState(Infinity)
  const [needed, setNeeded] = useState(0)
  const isWhole = room >= needed - ROUNDING
  return (
    <View
      className="min-h-0 w-full web:overflow-hidden!"
      // Phones measure a text as no higher than the view around it, unless that view scrolls.
      style={{ flexShrink: BEFORE_ALL_OTHERS, overflow: "scroll" }}
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.height)}
    >
      <View
        {...outOfReach(!isWhole)}
        className="shrink-0"
        style={{ opacity: isWhole ? 1 : 0 }}
        onLayout={({ nativeEvent }) => setNeeded(nativeEvent.layout.height)}
      >
        {children}
      </View>
    </View>
  )
}
