import type { LegendListRef } from "@legendapp/list/react-native"
import { useEffect, useImperativeHandle, useRef, useState } from "react"
import { View } from "react-native"
import { LongList } from "../LongList"
import type { ConversationScrollProps } from "./conversationScrollProps"

/** The part of the screen's height within which the reader is still at the end. It is less than a line, so any drag leaves it. */
const AT_END = 0.01

/** Space above the first item, in points. */
const PADDING = 12

/**
 * The estimated height of a row: that of a message of a few lines. The list keeps a place ready for each row of this height that
 * the screen has room for, and goes through all of them with each word of a reply.
 */
const MESSAGE_HEIGHT = 120

/** A conversation, which opens at its end. Rows that come or grow do not move what is being read further up. */
export function ConversationScroll<Item>(props: ConversationScrollProps<Item>) {
  const {
    beginsAtTop = false,
    bottomInset,
    dragClosesKeyboard = false,
    header,
    items,
    keyOf,
    onFollowChange,
    place,
    ref,
    renderItem
  } = props
  const list = useRef<LegendListRef>(null)
  useImperativeHandle(ref, () => ({
    scrollToEnd: (options) => void list.current?.scrollToEnd(options),
    scrollTo: ({ distance, key }) => {
      const index = items.findIndex((item) => keyOf(item) === key)
      const go = () => void list.current?.scrollToIndex({ index, viewOffset: distance, animated: false })
      // A list that was hidden until this press has no height before the next frames.
      if (index >= 0) requestAnimationFrame(() => requestAnimationFrame(go))
    },
    scrollBy: (distance) => {
      const offset = Math.max(0, list.current!.getState().scroll + distance)
      void list.current!.scrollToOffset({ offset, animated: true })
    },
    keepInPlace: (_, change) => {
      const { contentLength, scroll, scrollLength } = list.current!.getState()
      // The list keeps the text that is being read in place, but only away from its end. So it first moves away from there.
      const offset = Math.min(scroll, contentLength - scrollLength - 2 * AT_END * scrollLength)
      void list.current!.scrollToOffset({ offset, animated: false })
      change()
    }
  }))
  const [opensAt] = useState(() => {
    const index = items.findIndex((item) => keyOf(item) === place?.initial?.key)
    return index < 0
      ? { initialScrollAtEnd: true }
      : { initialScrollIndex: { index, viewOffset: place!.initial!.distance } }
  })
  const tellPlace = () => {
    const { isFollowingEnd, positionAtIndex, scroll, start } = list.current!.getState()
    const item = isFollowingEnd ? undefined : items[start]
    place?.remember(item ? { key: keyOf(item), distance: PADDING + positionAtIndex(start) - scroll } : null)
  }
  useEffect(() => list.current?.getState().listen("isFollowingEnd", onFollowChange), [onFollowChange])
  return (
    <LongList
      ref={list}
      data={items}
      keyExtractor={keyOf}
      renderItem={({ item }) => renderItem(item)}
      estimatedItemSize={props.usualHeight ?? MESSAGE_HEIGHT}
      drawDistance={500}
      alignItemsAtEnd={!beginsAtTop}
      {...opensAt}
      {...(place && { onScroll: tellPlace })}
      maintainScrollAtEnd
      maintainScrollAtEndThreshold={AT_END}
      maintainVisibleContentPosition={{ data: true, size: true }}
      keyboardDismissMode={dragClosesKeyboard ? "on-drag" : "none"}
      ListHeaderComponent={header}
      {...(props.refreshControl && { refreshControl: props.refreshControl })}
      ListFooterComponent={<View style={{ height: bottomInset }} />}
      contentContainerStyle={{ paddingTop: PADDING }}
    />
  )
}
