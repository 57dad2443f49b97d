import { Pressable, View } from "react-native"
import { ownTitle, withPlace } from "../../connection/caseNames"
import { caseEntryKey } from "../../docket/caseListEntries"
import { ComputerLine } from "../../docket/ComputerLine"
import type { DecoratedCaseEntry } from "../../docket/decorateCaseEntries"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { recentCaseSubline, selectRecentCases } from "../rules/recentCases"
import type { CaseListData } from "./useCaseList"

/** The cases that were worked on last, as cards beside each other. */
export function RecentCases({
  entries,
  nextOf,
  now,
  onSelect
}: Pick<CaseListData, "entries" | "nextOf" | "now"> & {
  readonly onSelect: (entry: DecoratedCaseEntry) => void
}) {
  return (
    <View className="flex-row gap-2.5 px-4 pb-1 pt-2">
      {selectRecentCases(entries).map((entry) => {
        const key = caseEntryKey(entry)
        const { overdue, text } = recentCaseSubline(entry, nextOf.get(key) ?? null, now)
        return (
          <Pressable
            key={key}
            accessibilityRole="button"
            accessibilityLabel={`最近案件 ${ownTitle(entry)}`}
            accessibilityHint={withPlace(entry.parts?.place, text)}
            onPress={() => onSelect(entry)}
            className="min-h-20 min-w-0 flex-1 justify-between gap-2 rounded-2xl bg-card p-3 active:opacity-70"
          >
            <AppText numberOfLines={2} className="font-orvel-semibold text-sm">
              {ownTitle(entry)}
            </AppText>
            {entry.parts && <ComputerLine name={entry.parts.place} />}
            <AppText
              numberOfLines={2}
              className={joinClasses("text-xs", overdue ? "text-danger-foreground" : "text-foreground-muted")}
            >
              {text}
            </AppText>
          </Pressable>
        )
      })}
    </View>
  )
}
