import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation, useRoute } from "@react-navigation/native"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { caseEntriesAtom } from "../../../cases/data/caseEntriesAtom"
import { searchableTextsAtom } from "../../../cases/data/caseListAtoms"
import { SearchRow } from "../../../cases/SearchRow"
import { useSafeAreaInsets } from "../../../platform/screen/safeArea"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { useGoBack } from "../../../theme/navigation/useGoBack"
import { localDateKey } from "../../../theme/pickers/calendarDate"
import { chosenState } from "../../../theme/pickers/chosenState"
import { relativeTime } from "../../../theme/relativeTime"
import { RowText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"
import { ListNote } from "../../../theme/views/ListNote"
import { LongList } from "../../../theme/views/LongList"
import { READING_WIDTH } from "../../../theme/views/Screen"
import { AndroidScreenHeader } from "../../../theme/views/ScreenHeader"
import { type CaseListEntry, caseEntryKey } from "../../../thread-list/caseListEntries"
import { BottomBar } from "../../widgets/BottomBar"
import { SectionLabel } from "../../widgets/Labels"
import { useStartReview } from "./useStartReview"

/** So many are found at a glance. */
const SEARCHED_FROM = 8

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
      {isChosen === null && (
        <SymbolView name="chevron.right" size={14} tintColorClassName="accent-icon-subtle" />
      )}
    </Pressable>
  )
}

/** The case that keeps the contract, or that has it already. */
export default function ContractReviewCaseRouteScreen() {
  const { attachmentIds, environmentId, mode } = useRoute()
    .params as ReactNavigation.RootParamList["ContractReviewCase"]
  const navigation = useNavigation()
  const goBack = useGoBack("tools")
  const { bottom } = useSafeAreaInsets()
  const { isStarting, sheet, start } = useStartReview(environmentId, "合同已在电脑上")
  const [chosenId, setChosenId] = useState<string | null>(null)
  const [query, setQuery] = useState("")
  const [today] = useState(() => localDateKey(new Date()))
  const texts = useAtomValue(searchableTextsAtom(today))

  const isUpload = mode === "upload"
  // The one with the latest activity comes first.
  const cases = useAtomValue(caseEntriesAtom).filter((entry) => entry.environmentId === environmentId)
  const latest = cases[0]
  const chosen = cases.find(({ projectId }) => projectId === chosenId) ?? latest
  const wanted = query.trim().toLowerCase()
  const found = cases.filter((entry) => texts.get(caseEntryKey(entry))?.includes(wanted) ?? wanted === "")

  const press = ({ projectId, title: projectTitle }: CaseListEntry) =>
    isUpload
      ? setChosenId(projectId)
      : navigation.navigate("ContractReviewCaseFiles", { environmentId, projectId, projectTitle })
  const begin = () => {
    if (chosen) void start({ kind: "upload", attachmentIds, projectId: chosen.projectId })
  }
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={isUpload ? "存进哪个案件" : "选案件"} onBack={goBack} />
      <View className={`${READING_WIDTH} gap-2 pb-2`}>
        {cases.length >= SEARCHED_FROM && (
          <SearchRow label="搜案名、当事人" value={query} onChange={setQuery} />
        )}
        <View className="px-2">
          <SectionLabel title={isUpload ? "合同会存进这个案件" : "从哪个案件里选合同"} />
        </View>
      </View>
      <LongList
        data={found}
        keyExtractor={caseEntryKey}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ paddingBottom: (isUpload ? 0 : bottom) + 24 }}
        renderItem={({ item }) => (
          <CaseRow
            entry={item}
            isLatest={item.projectId === latest?.projectId}
            isChosen={isUpload ? item.projectId === chosen?.projectId : null}
            onPress={() => press(item)}
          />
        )}
        ListEmptyComponent={
          <ListNote text={cases.length > 0 ? "没找到" : "这台电脑上还没有案件，请先在电脑上建一个案件。"} />
        }
      />
      {isUpload && (
        <BottomBar>
          <Button
            label="开始"
            className="min-h-12 flex-1"
            disabled={chosen === undefined || isStarting}
            onPress={begin}
          />
        </BottomBar>
      )}
      {sheet}
    </View>
  )
}
