import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { NO_NETWORK } from "../../connection/away"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { AppText } from "../../theme/text/AppText"
import { EmptyState, Waiting } from "../../theme/views/EmptyState"
import { LongList } from "../../theme/views/LongList"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import {
  type CaseTreeSearchMatch,
  type CaseTreeSearchResult,
  caseTreeSearchTruncationNote
} from "./caseTreeSearch"
import { FileRow, ParentRow } from "./FileRow"

interface FileTreeBrowserProps {
  readonly entries: ReadonlyArray<FilesystemBrowseEntry>
  readonly hasParent: boolean
  readonly isPending: boolean
  readonly hasFailed: boolean
  /** Null where nothing is searched. */
  readonly search: CaseTreeSearchResult | "pending" | null
  /** Why a file of this name cannot be chosen, if it cannot. */
  readonly refusalOf?: ((name: string) => string | null) | undefined
  readonly bottomInset: number
  readonly onPressEntry: (entry: FilesystemBrowseEntry, match?: CaseTreeSearchMatch) => void
  readonly onPressParent: () => void
  readonly onRefresh: () => Promise<unknown>
}

type TreeRow =
  | { readonly kind: "parent" }
  | {
      readonly kind: "entry"
      readonly entry: FilesystemBrowseEntry
      readonly match?: CaseTreeSearchMatch
    }

const rowsOf = ({ entries, hasParent, search }: FileTreeBrowserProps): ReadonlyArray<TreeRow> => {
  if (search === "pending") return []
  if (search !== null) {
    return search.matches.map((match) => ({ kind: "entry", entry: match.entry, match }))
  }
  const rows = entries.map((entry) => ({ kind: "entry", entry }) as const)
  return hasParent ? [{ kind: "parent" }, ...rows] : rows
}

const keyOf = (row: TreeRow) => (row.kind === "parent" ? row.kind : row.entry.fullPath)

const emptyTexts = ({ hasFailed, search }: FileTreeBrowserProps, isPhoneOffline: boolean) => {
  if (search !== null) return { title: "没有匹配的案卷文件", detail: "换个名称试试。" }
  return hasFailed
    ? { title: "案卷目录暂时无法打开", detail: isPhoneOffline ? NO_NETWORK : "请重新连接电脑后重试。" }
    : { title: "此目录暂时没有案卷文件", detail: "电脑返回文件后，这里会显示证据、文书和其他材料。" }
}

/** What is shown below the rows: why there are none, or that there may be more. */
function Foot(props: FileTreeBrowserProps) {
  const { entries, hasFailed, isPending, search } = props
  const isPhoneOffline = useIsPhoneOffline()
  const note = search !== null && search !== "pending" ? caseTreeSearchTruncationNote(search) : null
  const isEmpty = search === null ? entries.length === 0 : search !== "pending" && search.matches.length === 0
  const isWaiting = search === "pending" || (search === null && isEmpty && isPending && !hasFailed)
  return (
    <>
      {isWaiting && <Waiting />}
      {isEmpty && !isWaiting && <EmptyState {...emptyTexts(props, isPhoneOffline)} />}
      {note !== null && <AppText className="py-3 text-center text-sm text-foreground-muted">{note}</AppText>}
    </>
  )
}

/** The open folder, or the results of a search. Pulling it down asks again, also after a failure. */
export function FileTreeBrowser(props: FileTreeBrowserProps) {
  const { bottomInset, onPressEntry, onPressParent, onRefresh } = props
  const refreshControl = usePullToRefresh(onRefresh)
  return (
    <LongList
      data={rowsOf(props)}
      keyExtractor={keyOf}
      estimatedItemSize={64}
      refreshControl={refreshControl}
      contentContainerStyle={{ paddingBottom: bottomInset + 16 }}
      renderItem={({ item }: { readonly item: TreeRow }) =>
        item.kind === "parent" ? (
          <ParentRow onPress={onPressParent} />
        ) : (
          <FileRow
            entry={item.entry}
            match={item.match}
            refusal={props.refusalOf?.(item.entry.name)}
            onPress={() => onPressEntry(item.entry, item.match)}
          />
        )
      }
      ListFooterComponent={<Foot {...props} />}
    />
  )
}
