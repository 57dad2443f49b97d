import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { useState } from "react"
import { View } from "react-native"
import { NO_NETWORK } from "../../connection/away"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { AppText } from "../../theme/text/AppText"
import { relativeTime } from "../../theme/time/relativeTime"
import { useNow } from "../../theme/time/useNow"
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
  /** Why the folder could not be listed, if the computer has said so. */
  readonly failure: string | null
  /** What the search has found. Null where nothing is searched. */
  readonly search: CaseTreeSearchResult | "pending" | null
  /** Why a file of this name cannot be chosen, if it cannot. */
  readonly refusalOf?: ((name: string) => string | null) | undefined
  readonly bottomInset: number
  /** How far the folder was scrolled when the lawyer left it. */
  readonly initialOffset: number
  readonly onScroll: (offset: number) => void
  readonly onPressEntry: (entry: FilesystemBrowseEntry, match?: CaseTreeSearchMatch) => void
  readonly onPressParent: () => void
  readonly onRefresh: () => Promise<unknown>
}

type FileTreeRow =
  | { readonly kind: "parent" }
  | {
      readonly kind: "entry"
      readonly entry: FilesystemBrowseEntry
      readonly match?: CaseTreeSearchMatch
    }

const rowsOf = ({ entries, hasParent, search }: FileTreeBrowserProps): ReadonlyArray<FileTreeRow> => {
  if (search === "pending") return []
  if (search !== null) {
    return search.matches.map((match) => ({ kind: "entry", entry: match.entry, match }))
  }
  const rows = entries.map((entry) => ({ kind: "entry", entry }) as const)
  return hasParent ? [{ kind: "parent" }, ...rows] : rows
}

const keyOf = (row: FileTreeRow) => (row.kind === "parent" ? row.kind : row.entry.fullPath)

const emptyTexts = ({ failure, hasFailed, search }: FileTreeBrowserProps, isPhoneOffline: boolean) => {
  if (search !== null && search !== "pending") {
    if (search.unopenedDirs > 0)
      return { title: "暂时没有找到", detail: "没能打开的文件夹里可能有，连上电脑后再找。" }
    return {
      title: search.truncated ? "暂时没有找到" : "没有匹配的案卷文件",
      detail: "换个名称试试。"
    }
  }
  return hasFailed
    ? {
        title: "案卷目录暂时无法打开",
        detail: failure ?? (isPhoneOffline ? NO_NETWORK : "请重新连接电脑后重试。")
      }
    : { title: "此目录暂时没有案卷文件", detail: "电脑返回文件后，这里会显示证据、文书和其他材料。" }
}

function FootNote({ text }: { readonly text: string }) {
  return <AppText className="px-4 py-1 text-center text-sm text-foreground-muted">{text}</AppText>
}

/** Says which folders the search has left out, and how old the lists are that it has searched. */
function SearchNotes({ result }: { readonly result: CaseTreeSearchResult }) {
  const { savedAt, unopenedDirs } = result
  const truncated = caseTreeSearchTruncationNote(result)
  const now = useNow()
  return (
    <View className="py-2">
      {truncated !== null && <FootNote text={truncated} />}
      {unopenedDirs > 0 && <FootNote text={`有 ${unopenedDirs} 个文件夹没能打开`} />}
      {savedAt !== null && <FootNote text={`找的是本机保存的目录，${relativeTime(savedAt, now)}更新`} />}
    </View>
  )
}

/** What is shown below the rows: why there are none, or that there may be more. */
function Foot(props: FileTreeBrowserProps) {
  const { entries, hasFailed, isPending, search } = props
  const isPhoneOffline = useIsPhoneOffline()
  const isEmpty = search === null ? entries.length === 0 : search !== "pending" && search.matches.length === 0
  const isWaiting = search === "pending" || (search === null && isEmpty && isPending && !hasFailed)
  return (
    <View>
      {isWaiting && <Waiting />}
      {isEmpty && !isWaiting && <EmptyState {...emptyTexts(props, isPhoneOffline)} />}
      {search !== null && search !== "pending" && <SearchNotes result={search} />}
    </View>
  )
}

/** The open folder, or the results of a search. Pulling it down asks again, also after a failure. */
export function FileTreeBrowser(props: FileTreeBrowserProps) {
  const { bottomInset, onPressEntry, onPressParent, onRefresh, onScroll } = props
  const [initialOffset] = useState(props.initialOffset)
  const refreshControl = usePullToRefresh(onRefresh)
  return (
    <LongList
      data={rowsOf(props)}
      keyExtractor={keyOf}
      estimatedItemSize={64}
      {...(initialOffset > 0 && { initialScrollOffset: initialOffset })}
      onScroll={({ nativeEvent }) => onScroll(nativeEvent.contentOffset.y)}
      refreshControl={refreshControl}
      contentContainerStyle={{ paddingBottom: bottomInset + 16 }}
      renderItem={({ item }: { readonly item: FileTreeRow }) =>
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
