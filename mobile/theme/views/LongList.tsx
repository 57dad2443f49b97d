import { LegendList, type LegendListProps } from "@legendapp/list/react-native"

/**
 * The one way to show a list that can grow long: only rows near the screen are drawn. An item that is the same object
 * as before is not drawn again.
 */
export function LongList<Item>(props: LegendListProps<Item>) {
  return (
    <LegendList
      recycleItems
      showsVerticalScrollIndicator={false}
      {...props}
      style={[{ flex: 1 }, props.style]}
    />
  )
}
