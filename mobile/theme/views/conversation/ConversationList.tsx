import type { LegendListRef } from "@legendapp/list/react-native"
import { useEffect, useImperativeHandle, useRef } from "react"
import { View } from "react-native"
import { LongList } from "../LongList"
import type { ConversationListProps } from "./conversationListProps"

/** Any drag leaves the end: less than a line of the screen's height still counts as being there. */
const AT_END = 0.01

/** What people and agents say, read from its end. It never moves under whoever reads further up. */
export function ConversationList<Item>(props: ConversationListProps<Item>) {
  const { bottomInset, header, items, keyOf, onFollowChange, ref, renderItem } = props
  const list = useRef<LegendListRef>(null)
  useImperativeHandle(ref, () => ({
    scrollToEnd: (options) => void list.current?.scrollToEnd(options)
  }))
  useEffect(() => list.current?.getState().listen("isFollowingEnd", onFollowChange), [onFollowChange])
  return (
    <LongList
      ref={list}
      data={items}
      keyExtractor={keyOf}
      renderItem={({ item }) => renderItem(item)}
      estimatedItemSize={40}
      drawDistance={500}
      alignItemsAtEnd
      initialScrollAtEnd
      maintainScrollAtEnd
      maintainScrollAtEndThreshold={AT_END}
      maintainVisibleContentPosition={{ data: true, size: true }}
      keyboardShouldPersistTaps="handled"
      ListHeaderComponent={header}
      ListFooterComponent={<View style={{ height: bottomInset }} />}
      contentContainerStyle={{ paddingTop: 12 }}
    />
  )
}
