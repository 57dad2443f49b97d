import { useWorkspaceState } from "../../connection/computers/environments"
import { useNow } from "../../theme/time/useNow"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { SwipeArea } from "../../theme/views/swipe/SwipeArea"
import { homeEmptyText } from "../homeEmptyText"
import { DrawerRow, type DrawerRowItem } from "./DrawerRow"
import type { DrawerSearch } from "./drawerSearch"

/** What the drawer lists, or why there is nothing. */
export function DrawerList({
  bottomInset = 16,
  items,
  search
}: {
  readonly items: ReadonlyArray<DrawerRowItem>
  readonly search: DrawerSearch
  /** The room that is kept free below the last row. */
  readonly bottomInset?: number | undefined
}) {
  const now = useNow()
  const { state } = useWorkspaceState()
  const whyEmpty = search.isSearched ? search.whyNone : homeEmptyText(state, 1).title
  return (
    <SwipeArea>
      <LongList
        data={items}
        keyExtractor={({ key }) => key}
        getItemType={({ kind }) => kind}
        estimatedItemSize={44}
        contentContainerStyle={{ paddingBottom: bottomInset }}
        ListEmptyComponent={<ListNote text={whyEmpty} />}
        {...(items.length > 0 &&
          search.whyNotAll !== null && {
            ListFooterComponent: (
              <AfterAMoment>
                <ListNote text={search.whyNotAll} />
              </AfterAMoment>
            )
          })}
        renderItem={({ item }) => <DrawerRow item={item} now={now} />}
      />
    </SwipeArea>
  )
}
