import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { searchableTextsAtom } from "../../cases/data/caseListAtoms"
import { SearchRow } from "../../cases/SearchRow"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { localDateKey } from "../../theme/pickers/calendarDate"
import { chosenState } from "../../theme/pickers/chosenState"
import { relativeTime } from "../../theme/relativeTime"
import { RowText } from "../../theme/text/AppText"
import { EmptyScreen } from "../../theme/views/EmptyState"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { type CaseListEntry, caseEntryKey } from "../../thread-list/caseListEntries"
import { useImageCases } from "./imageComputers"
import { imageBatch } from "./imageProcessing"

interface CaseRowProps {
  readonly entry: CaseListEntry
  readonly isLatest: boolean
  /** Null where a touch leads on. */
  readonly isChosen: boolean | null
  readonly onPress: () => void
}

function CaseRow({ entry, isChosen, isLatest, onPress }: CaseRowProps) {
  const { latestActivityAt, title } = entry
  const activity = latestActivityAt ? `最近 ${relativeTime(latestActivityAt)}` : "还没有会话"
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={title}
      {...(isChosen !== null && chosenState(isChosen))}
      onPress={onPress}
      className={`${READING_WIDTH} min-h-16 flex-row items-center gap-4 rounded-2xl px-4 py-3 active:bg-subtle`}
    >
      <SymbolView name="folder" size={22} tintColorClassName="accent-icon" />
      <View className="min-w-0 flex-1 gap-0.5">
        <RowText className={joinClasses("text-lg", isChosen === true && "font-orvel-bold")}>{title}</RowText>
        <RowText className="text-sm text-foreground-muted">
          {isLatest ? `${activity} · 最近活跃` : activity}
        </RowText>
      </View>
      {isChosen === true && (
        <SymbolView name="checkmark.circle.fill" size={20} tintColorClassName="accent-icon" />
      )}
      {isChosen === null && <SymbolView name="chevron.right" size={16} tintColorClassName="accent-chevron" />}
    </Pressable>
  )
}

/** The cases of the computer that makes the PDF: to put it there, or to take images from. */
export default function ImageCaseScreen() {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const { bottom } = useSafeAreaInsets()
  const given = useRouteText("ImageProcessingCase")
  const environmentId = given("environmentId") ?? ""
  const isStoring = given("mode") !== "browse"
  const { entries, latest, selected } = useImageCases(environmentId)
  const [query, setQuery] = useState("")
  const [today] = useState(() => localDateKey(new Date()))
  const texts = useAtomValue(searchableTextsAtom(today))
  const wanted = query.trim().toLowerCase()
  const found = entries.filter((entry) => texts.get(caseEntryKey(entry))?.includes(wanted) === true)

  const choose = ({ projectId, title }: CaseListEntry) => {
    if (isStoring) {
      imageBatch.change({ projectId })
      goBack()
    } else {
      navigation.navigate("ImageProcessingCaseFiles", { environmentId, projectId, projectTitle: title })
    }
  }
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title={isStoring ? "存进哪个案件" : "选案件"}
        subtitle={isStoring ? "PDF 会存进这个案件的产出" : "从哪个案件里选图片"}
        onBack={goBack}
      />
      {entries.length === 0 ? (
        <EmptyScreen title="这台电脑上还没有案件，请先在电脑上建一个案件。" />
      ) : (
        <>
          <View className={READING_WIDTH}>
            <SearchRow label="搜案名、当事人" value={query} onChange={setQuery} />
          </View>
          <LongList
            data={found}
            keyExtractor={caseEntryKey}
            estimatedItemSize={68}
            keyboardDismissMode="on-drag"
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={{ paddingBottom: bottom + 16 }}
            renderItem={({ item }: { readonly item: CaseListEntry }) => (
              <CaseRow
                entry={item}
                isLatest={item === latest}
                isChosen={isStoring ? item === selected : null}
                onPress={() => choose(item)}
              />
            )}
            ListFooterComponent={found.length > 0 ? null : <ListNote text="没找到" />}
          />
        </>
      )}
    </View>
  )
}
