import { LegendList, type LegendListProps, type LegendListRef } from "@legendapp/list/react-native"
import type { RefAttributes } from "react"

/**
 * The one way to show a list that can grow long: only rows near the screen are drawn. An item that is the same object
 * as before is not drawn again.
 */
export function LongList<Item>(props: LegendListProps<Item> & RefAttributes<LegendListRef>) {
  return (
    <LegendList
      recycleItems
      showsVerticalScrollIndicator={false}
      {...props}
      style={[{ flex: 1 }, props.style]}
    />
  )
}
