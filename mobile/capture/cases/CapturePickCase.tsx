import { useAtomValue } from "@effect/atom-react/Hooks"
import { useState } from "react"
import { Pressable, useWindowDimensions, View } from "react-native"
import { searchableTextsAtom } from "../../cases/data/caseListAtoms"
import { KindBadge } from "../../cases/KindBadge"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useComposerSheetScrollReporter } from "../../theme/overlays/ComposerSheetScrollView"
import { localDateKey } from "../../theme/pickers/calendarDate"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText, RowText } from "../../theme/text/AppText"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { SearchField } from "../../theme/views/SearchField"
import { caseEntryKey } from "../../thread-list/caseListEntries"
import type { CaptureCaseChoice } from "./captureCaseChoices"

interface PickRowProps {
  readonly title: string
  readonly choice: CaptureCaseChoice | null
  readonly isChosen: boolean
  readonly onPress: () => void
}

function PickRow({ choice, isChosen, onPress, title }: PickRowProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={choice?.subtitle ? `${title}，${choice.subtitle}` : title}
      {...chosenState(isChosen)}
      onPress={onPress}
      className="min-h-14 flex-row items-center gap-3 rounded-2xl px-3 py-2 active:bg-subtle"
    >
      {choice ? (
        <KindBadge label={choice.badge} />
      ) : (
        <View className="h-[18px] w-[18px] rounded-[5px] border border-dashed border-foreground-muted" />
      )}
      <View className="min-w-0 flex-1">
        <AppText numberOfLines={2} className="font-orvel-medium text-base">
          {title}
        </AppText>
        {choice?.subtitle && <RowText className="text-sm text-foreground-muted">{choice.subtitle}</RowText>}
      </View>
      {isChosen && <SymbolView name="checkmark" size={18} tintColorClassName="accent-icon" />}
    </Pressable>
  )
}

interface CapturePickCaseProps {
  readonly choices: ReadonlyArray<CaptureCaseChoice>
  /** Only the cases of this computer. */
  readonly environmentId?: string | null | undefined
  /** Offers to file the thing in no case. */
  readonly allowNone?: boolean | undefined
  readonly selected: Pick<CaptureCaseChoice, "environmentId" | "projectId"> | null
  readonly onPick: (choice: CaptureCaseChoice | null) => void
}

/** The cases in a sheet, to choose the one that something belongs to. */
export function CapturePickCase({
  allowNone = false,
  choices,
  environmentId,
  onPick,
  selected
}: CapturePickCaseProps) {
  const { height } = useWindowDimensions()
  const scrolling = useComposerSheetScrollReporter()
  const [query, setQuery] = useState("")
  const offered = environmentId ? choices.filter((each) => each.environmentId === environmentId) : choices
  const [today] = useState(() => localDateKey(new Date()))
  const texts = useAtomValue(searchableTextsAtom(today))
  const wanted = query.trim().toLowerCase()
  const found = offered.filter(
    (choice) => wanted === "" || texts.get(caseEntryKey(choice))?.includes(wanted) === true
  )
  return (
    <View className="shrink gap-3 pt-3" style={{ height: height * 0.78 }}>
      <View className="flex-row">
        <SearchField label="搜案名、当事人" value={query} onChange={setQuery} />
      </View>
      <LongList<CaptureCaseChoice | null>
        {...scrolling}
        data={allowNone ? [null, ...found] : found}
        keyExtractor={(choice) => (choice ? `${choice.environmentId}:${choice.projectId}` : "none")}
        renderItem={({ item: choice }) => (
          <PickRow
            title={choice?.title ?? "不挂案子"}
            choice={choice}
            isChosen={
              choice?.projectId === selected?.projectId && choice?.environmentId === selected?.environmentId
            }
            onPress={() => onPick(choice)}
          />
        )}
        ListFooterComponent={
          found.length > 0 ? null : (
            <ListNote text={offered.length > 0 ? "没找到" : "连着的电脑上还没有在办的案子"} />
          )
        }
      />
    </View>
  )
}
