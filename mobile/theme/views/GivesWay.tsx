import { type ReactNode, useState } from "react"
import { View } from "react-native"
import { outOfReach } from "../../platform/screen/outOfReach"

/** So much more than its siblings, that they keep their size until nothing is left of it. */
const BEFORE_ALL_OTHERS = 1000

/** The edges of a view are rounded to whole dots. */
const ROUNDING = 1

/**
 * What a column can do without: where it is too low, this shrinks before anything beside it does, and is not seen in part.
 * The column and what is to stay whole in it longest may shrink, too.
 */
export function GivesWay({ children }: { readonly children: ReactNode }) {
  const [room, setRoom] = useState(Infinity)
  const [needed, setNeeded] = useState(0)
  const isWhole = room >= needed - ROUNDING
  return (
    <View
      className="min-h-0 w-full overflow-hidden"
      style={{ flexShrink: BEFORE_ALL_OTHERS }}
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
