import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ReactElement, ReactNode } from "react"
import { View } from "react-native"
import { LongList } from "../../theme/views/LongList"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { caseOffsetAtom, useHandedOverOffset } from "../data/casePlace"

/** What one part of a case fills its page with. */
export interface CasePageContent<Row> {
  /** Above the rows, and scrolls with them. */
  readonly top: ReactNode
  readonly rows: ReadonlyArray<Row>
  readonly keyOf: (row: Row) => string
  readonly renderRow: (row: Row) => ReactElement
  /** In place of the rows where there are none. */
  readonly nothing: ReactNode
}

export interface CasePageFrame {
  readonly caseRef: ScopedProjectRef
  readonly header: ReactNode
  readonly paddingTop: number
  readonly paddingBottom: number
  readonly refresh: () => Promise<unknown>
  readonly onScroll: (offset: number) => void
}

/** The page of a case scrolls as a whole, however many papers there are in it. */
export function CasePage<Row>({
  frame,
  keyOf,
  nothing,
  renderRow,
  rows,
  top
}: CasePageContent<Row> & { readonly frame: CasePageFrame }) {
  const { caseRef, header, onScroll, paddingBottom, paddingTop, refresh } = frame
  const { initialOffset, remember } = useHandedOverOffset(caseOffsetAtom(caseRef))
  const refreshControl = usePullToRefresh(refresh)
  return (
    <LongList
      data={rows}
      keyExtractor={keyOf}
      estimatedItemSize={64}
      initialScrollOffset={initialOffset}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      refreshControl={refreshControl}
      onScroll={({ nativeEvent }) => {
        remember(nativeEvent.contentOffset.y)
        onScroll(nativeEvent.contentOffset.y)
      }}
      contentContainerStyle={{ paddingTop, paddingBottom }}
      ListHeaderComponent={
        <View>
          {header}
          {top}
        </View>
      }
      ListEmptyComponent={<View>{nothing}</View>}
      renderItem={({ item }) => renderRow(item)}
    />
  )
}
