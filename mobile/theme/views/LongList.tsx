import { LegendList, type LegendListProps, type LegendListRef } from "@legendapp/list/react-native"
import { memo, type ReactElement, type RefAttributes, useState } from "react"
import { useIsSeen } from "../navigation/useIsSeen"
import { listKeyboard } from "./listKeyboard"
import { rowsOnce } from "./rowsOnce"
import { useSwipe } from "./swipe/swipeContext"

type LongListProps<Item> = Omit<LegendListProps<Item>, "extraData" | "recycleItems"> &
  Required<Pick<LegendListProps<Item>, "data" | "keyExtractor" | "renderItem">> &
  RefAttributes<LegendListRef>

/** A covered list has no height. Drawn anew, it would load more and more rows to fill its window. */
const ListWhileSeen = memo(
  function ListWhileSeen({ list }: { readonly list: ReactElement; readonly isSeen: boolean }) {
    return list
  },
  (_, { isSeen }) => !isSeen
)

/**
 * The one way to show a list that can grow long: only rows near the screen are drawn.
 *
 * A row is drawn anew when its item or `renderItem` is another one than before. The compiler keeps `renderItem` for as
 * long as nothing changes that it uses. Each row has state of its own, such as being open, and loses it far from the screen:
 * keep what has to last longer in the item or above the list.
 */
export function LongList<Item>({ keyExtractor, ...props }: LongListProps<Item>) {
  // The library remembers items and their sizes by this function. The compiler would make one for all lists that name
  // their items alike, and what they held would never be let go.
  const [ownKeyExtractor] = useState(() => (item: Item, index: number) => keyExtractor(item, index))
  // Two rows of one key would lie upon each other, and leave a gap.
  const data = rowsOnce(props.data, ownKeyExtractor)
  // A list that begins elsewhere than at its start scrolls there as soon as it has measured its rows. On a phone that is too
  // early: rows that all fit the screen would then stay invisible. So the rows come once there is something to scroll.
  const [hasRows, setHasRows] = useState(!props.initialScrollAtEnd && props.initialScrollIndex === undefined)
  const swipe = useSwipe()
  return (
    <ListWhileSeen
      isSeen={useIsSeen()}
      list={
        <LegendList
          showsVerticalScrollIndicator={false}
          {...listKeyboard}
          // A row that is open out of sight would take the next tap on another row.
          onScrollBeginDrag={() => void swipe?.close()}
          {...props}
          data={hasRows ? data : []}
          refScrollView={(view) => void (view && setHasRows(true))}
          recycleItems={false}
          keyExtractor={ownKeyExtractor}
          extraData={props.renderItem}
          style={[{ flex: 1 }, props.style]}
        />
      }
    />
  )
}
