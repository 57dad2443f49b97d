import type { LegendListRef } from "@legendapp/list/react-native"
import type * as Atom from "effect/reactivity/Atom"
import { type ReactElement, type ReactNode, useRef } from "react"
import { View } from "react-native"
import { useHandedOver } from "../theme/navigation/handedOver"
import { LongList } from "../theme/views/LongList"
import { ToTopContext } from "../theme/views/SearchRow"
import { usePullToRefresh } from "../theme/views/usePullToRefresh"

/** What a page is filled with. */
interface ScrollingPageContent<Row> {
  /** Stands above the rows, and scrolls with them. */
  readonly top: ReactNode
  readonly rows: ReadonlyArray<Row>
  readonly keyOf: (row: Row) => string
  readonly renderRow: (row: Row) => ReactElement
  /** Stands in place of the rows if there are none. */
  readonly nothing: ReactNode
}

export interface ScrollingPageFrame {
  /** How far the page is scrolled. The page that replaces it when a foldable phone opens or closes goes on from there. */
  readonly offset: Atom.Writable<number>
  readonly header: ReactNode
  readonly paddingTop: number
  readonly paddingBottom: number
  readonly refresh: () => Promise<unknown>
  readonly onScroll?: ((offset: number) => void) | undefined
}

/** The cases, or one part of a case: it scrolls as a whole, however many rows there are. */
export function ScrollingPage<Row>({
  frame,
  keyOf,
  nothing,
  renderRow,
  rows,
  top
}: ScrollingPageContent<Row> & { readonly frame: ScrollingPageFrame }) {
  const { header, offset, onScroll, paddingBottom, paddingTop, refresh } = frame
  const { initial, remember } = useHandedOver(offset)
  const refreshControl = usePullToRefresh(refresh)
  const list = useRef<LegendListRef>(null)
  const toTop = () => void list.current?.scrollToOffset({ offset: 0, animated: false })
  return (
    <LongList
      ref={list}
      data={rows}
      keyExtractor={keyOf}
      estimatedItemSize={66}
      initialScrollOffset={initial}
      refreshControl={refreshControl}
      onScroll={({ nativeEvent }) => {
        remember(nativeEvent.contentOffset.y)
        onScroll?.(nativeEvent.contentOffset.y)
      }}
      contentContainerStyle={{ paddingTop, paddingBottom }}
      ListHeaderComponent={
        <View>
          <ToTopContext value={toTop}>
            {header}
            {top}
          </ToTopContext>
        </View>
      }
      ListEmptyComponent={<View>{nothing}</View>}
      renderItem={({ item }) => renderRow(item)}
    />
  )
}
