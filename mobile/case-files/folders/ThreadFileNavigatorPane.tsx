import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { useIsFocused } from "@react-navigation/native"
import { useState } from "react"
import { ActivityIndicator, View } from "react-native"
import { askAgain, useKnown } from "../../connection/cachedQuery"
import { useReachability } from "../../connection/computers/reachability"
import { useProjects } from "../../connection/environmentProjects"
import { useAdaptiveWorkspaceLayout } from "../../frame/workspace/adaptiveWorkspace"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useBackInstead } from "../../theme/navigation/useBackInstead"
import { AppText } from "../../theme/text/AppText"
import { READING_WIDTH } from "../../theme/views/Screen"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { SearchField } from "../../theme/views/SearchField"
import { useAsOf } from "../asOf"
import { AsOfNote } from "../AsOfNote"
import { whyUnread } from "../cache/caseFileErrors"
import { isOfAnotherCase } from "../caseOfAnswer"
import { caseFolderAtom, listCaseFolder } from "./caseFolderAtom"
import type { CaseTreeSearchMatch } from "./caseTreeSearch"
import {
  canReturnToParent,
  enterDirectory,
  initialFileNavigatorState,
  navigateToDirectory,
  navigatorSubtitle,
  returnToParent
} from "./fileNavigator"
import { FileTreeBrowser } from "./FileTreeBrowser"
import { useCaseTreeSearch } from "./useCaseTreeSearch"

interface ThreadFileNavigatorPaneProps {
  readonly environmentId: EnvironmentId
  /** The folder of the case, or "veskora://case/" and its id. */
  readonly cwd: string
  readonly projectName: string
  /** Without `onBack`, the pane stands beside the open file, and can be closed. */
  readonly onBack?: () => void
  /** Why a file of this name cannot be chosen, if it cannot. */
  readonly refusalOf?: ((name: string) => string | null) | undefined
  readonly onSelectFile: (entry: FilesystemBrowseEntry) => void
}

/** An open folder is seldom listed again, because it may hold thousands of files. Pulling it down asks at once. */
const LIST_AGAIN_MS = 300_000

/** The content of a folder. An answer about another client's case counts as a failure. */
const useCaseFolder = (environmentId: EnvironmentId, cwd: string, partialPath: string) => {
  const cell = caseFolderAtom({ environmentId, input: { partialPath, cwd } })
  const known = useKnown([cell], useIsFocused(), LIST_AGAIN_MS)[0]!
  const asOf = useAsOf(environmentId, known)
  const isAway = useReachability(environmentId) === "away"
  const cases = useProjects().filter((project) => project.environmentId === environmentId)
  const isWrong = known.answer !== null && isOfAnotherCase(cwd, known.answer.parentPath, cases)
  const entries = isWrong ? null : (known.answer?.entries ?? null)
  return {
    entries,
    asOf: entries === null ? null : asOf,
    // Before the computer is asked, nobody knows whether the folder is empty.
    isPending: entries === null || known.isAsking,
    hasFailed: entries === null && (isWrong || known.error !== null || isAway),
    failure: known.error === null ? null : whyUnread(known.error),
    refresh: () => askAgain([cell])
  }
}

function ThreadFileNavigatorPaneContent(props: ThreadFileNavigatorPaneProps) {
  const { cwd, environmentId, onBack, onSelectFile, projectName } = props
  const { toggleAuxiliaryPane } = useAdaptiveWorkspaceLayout()
  const { bottom } = useSafeAreaInsets()
  const [place, setPlace] = useState(() => initialFileNavigatorState(cwd))
  const [text, setText] = useState("")
  const [isOpening, setIsOpening] = useState(false)
  /** How far each folder above the open one was scrolled, by path. */
  const [offsets] = useState(() => new Map<string, number>())
  const { asOf, entries, refresh, ...folder } = useCaseFolder(environmentId, cwd, place.partialPath)
  const shown = entries && { path: place.partialPath, entries, savedAt: asOf?.savedAt ?? null }
  const search = useCaseTreeSearch({ environmentId, cwd, shown }, text)

  const enter = ({ fullPath }: FilesystemBrowseEntry, match?: CaseTreeSearchMatch) => {
    // A folder opens at its top. If a search has found it, so do the folders above it.
    if (match === undefined) offsets.delete(fullPath)
    else offsets.clear()
    setPlace((now) =>
      match === undefined ? enterDirectory(now, fullPath) : navigateToDirectory(match.ancestorPaths, fullPath)
    )
    setText("")
  }
  /**
   * Older computers do not say what is a folder. Asked for the content of a file, they fail or list the file itself.
   */
  const tryToEnter = async (entry: FilesystemBrowseEntry, match?: CaseTreeSearchMatch) => {
    setIsOpening(true)
    const listed = await listCaseFolder(environmentId, { partialPath: entry.fullPath, cwd })
    setIsOpening(false)
    const isFolder = listed !== null && !listed.entries.some(({ fullPath }) => fullPath === entry.fullPath)
    if (isFolder) enter(entry, match)
    else onSelectFile(entry)
  }
  const open = (entry: FilesystemBrowseEntry, match?: CaseTreeSearchMatch) => {
    if (isOpening) return
    if (entry.kind === "directory") enter(entry, match)
    else if (entry.kind === "file") onSelectFile(entry)
    else void tryToEnter(entry, match)
  }
  const goUp = () => !isOpening && setPlace(returnToParent)
  useBackInstead(canReturnToParent(place) && onBack !== undefined, goUp)
  const refreshAll = () => {
    search.searchAgain()
    return refresh()
  }
  const close = { accessibilityLabel: "关闭案卷文件", icon: "xmark", onPress: toggleAuxiliaryPane } as const
  return (
    <View className="min-h-0 flex-1 bg-screen">
      <AndroidScreenHeader
        title="案卷文件"
        subtitle={navigatorSubtitle(projectName, place)}
        isWay={canReturnToParent(place)}
        onBack={onBack}
        embedded={onBack === undefined}
        actions={[
          {
            accessibilityLabel: "刷新案卷文件",
            icon: "arrow.clockwise",
            onPress: () => void refreshAll()
          },
          ...(onBack === undefined ? [close] : [])
        ]}
      />
      <View className={`min-h-0 flex-1 ${READING_WIDTH}`}>
        <View className="flex-row px-4 pb-2">
          <SearchField label="搜索案卷文件" value={text} onChange={setText} />
        </View>
        {asOf !== null && search.result === null && <AsOfNote {...asOf} />}
        {isOpening && (
          <View className="flex-row items-center justify-center gap-2 py-2">
            <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
            <AppText className="text-sm text-foreground-muted">正在打开材料…</AppText>
          </View>
        )}
        <FileTreeBrowser
          key={place.partialPath}
          {...folder}
          entries={entries ?? []}
          hasParent={canReturnToParent(place)}
          search={search.result}
          refusalOf={props.refusalOf}
          bottomInset={bottom}
          initialOffset={offsets.get(place.partialPath) ?? 0}
          onScroll={(offset) => offsets.set(place.partialPath, offset)}
          onPressEntry={open}
          onPressParent={goUp}
          onRefresh={refreshAll}
        />
      </View>
    </View>
  )
}

/** Walks through the folders of a case, and searches them by name. Another case begins anew. */
export function ThreadFileNavigatorPane(props: ThreadFileNavigatorPaneProps) {
  return <ThreadFileNavigatorPaneContent key={JSON.stringify([props.environmentId, props.cwd])} {...props} />
}
