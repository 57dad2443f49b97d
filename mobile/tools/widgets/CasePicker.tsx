import { useAtomValue } from "@effect/atom-react/Hooks"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { caseEntriesAtom } from "../../cases/data/caseEntriesAtom"
import { searchableTextsAtom } from "../../cases/data/caseListAtoms"
import { SearchRow } from "../../theme/views/SearchRow"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { localDateKey } from "../../theme/pickers/calendarDate"
import { chosenState } from "../../theme/pickers/chosenState"
import { relativeTime } from "../../theme/relativeTime"
import { RowText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { type CaseListEntry, caseEntryKey } from "../../thread-list/caseListEntries"
import { BottomBar } from "./BottomBar"

/** So many are found at a glance. */
const SEARCHED_FROM = 8

/** The cases of one computer, the one with the latest activity first. */
export const useCasesOf = (environmentId: string | null): ReadonlyArray<CaseListEntry> =>
  useAtomValue(caseEntriesAtom).filter((entry) => entry.environmentId === environmentId)

interface CaseRowProps {
  readonly entry: CaseListEntry
  readonly isLatest: boolean
  /** Null where a touch opens the case, instead of choosing it. */
  readonly isChosen: boolean | null
  readonly onPress: () => void
}

function CaseRow({ entry, isChosen, isLatest, onPress }: CaseRowProps) {
  const { latestActivityAt, title } = entry
  const activity = latestActivityAt === null ? "还没有会话" : `最近 ${relativeTime(latestActivityAt)}`
  return (
    <Pressable
      accessibilityRole="button"
      {...(isChosen !== null && chosenState(isChosen))}
      onPress={onPress}
      className={`${READING_WIDTH} min-h-16 flex-row items-center gap-3.5 border-b border-border-subtle px-4 py-2.5 active:bg-subtle`}
    >
      <SymbolView name="folder" size={22} tintColorClassName="accent-icon" />
      <View className="min-w-0 flex-1 gap-0.5">
        <RowText className={joinClasses("text-base", isChosen === true && "font-orvel-bold")}>
          {title}
        </RowText>
        <RowText className="text-sm text-foreground-muted">
          {isLatest ? `${activity} · 最近活跃` : activity}
        </RowText>
      </View>
      {isChosen === true && (
        <SymbolView name="checkmark.circle.fill" size={22} tintColorClassName="accent-icon" />
      )}
      {isChosen === null && <SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />}
    </Pressable>
  )
}

interface CasePickerProps {
  readonly environmentId: string
  readonly title: string
  /** What the case is chosen for. */
  readonly subtitle: string
  /** Marked as the one that holds. Absent where a touch leads into the case. */
  readonly chosen?: CaseListEntry | null
  readonly onPress: (entry: CaseListEntry) => void
  /** What is done with the chosen case. Not while a search hides it: it would not be the one that is meant. */
  readonly action?: {
    readonly label: string
    readonly disabled: boolean
    readonly onPress: (entry: CaseListEntry) => void
  }
}

/** A screen with the cases of one computer, to choose one. */
export function CasePicker(props: CasePickerProps) {
  const { action, chosen, environmentId, onPress, subtitle, title } = props
  const goBack = useGoBack("tools")
  const { bottom } = useSafeAreaInsets()
  const cases = useCasesOf(environmentId)
  const [query, setQuery] = useState("")
  const [today] = useState(() => localDateKey(new Date()))
  const texts = useAtomValue(searchableTextsAtom(today))
  const wanted = query.trim().toLowerCase()
  const found = cases.filter((entry) => wanted === "" || texts.get(caseEntryKey(entry))?.includes(wanted))
  const isChosen = ({ projectId }: CaseListEntry) => projectId === chosen?.projectId
  const inSight = found.find(isChosen)
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={title} subtitle={subtitle} onBack={goBack} />
      {cases.length >= SEARCHED_FROM && (
        <View className={READING_WIDTH}>
          <SearchRow label="搜案名、当事人" value={query} onChange={setQuery} />
        </View>
      )}
      <LongList
        data={found}
        keyExtractor={caseEntryKey}
        contentContainerStyle={{ paddingBottom: (action ? 0 : bottom) + 24 }}
        renderItem={({ item }) => (
          <CaseRow
            entry={item}
            isLatest={item.projectId === cases[0]?.projectId}
            isChosen={chosen === undefined ? null : isChosen(item)}
            onPress={() => onPress(item)}
          />
        )}
        ListEmptyComponent={
          <ListNote text={cases.length > 0 ? "没找到" : "这台电脑上还没有案件，请先在电脑上建一个案件。"} />
        }
      />
      {action && (
        <BottomBar>
          <Button
            label={action.label}
            className="min-h-12 flex-1"
            disabled={action.disabled || inSight === undefined}
            onPress={() => inSight && action.onPress(inSight)}
          />
        </BottomBar>
      )}
    </View>
  )
}
