import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { Pressable, View } from "react-native"
import { ownTitle } from "../../connection/caseNames"
import { caseBadge } from "../../docket/caseKindBadge"
import { ComputerLine } from "../../docket/ComputerLine"
import { formatCaseThreadTime } from "../../docket/conversationStatus"
import type { DecoratedCaseEntry } from "../../docket/decorateCaseEntries"
import { joinClasses } from "../../theme/joinClasses"
import { AppText, RowText } from "../../theme/text/AppText"
import { KindTile } from "../KindTile"
import { caseEntrySubline } from "../rules/caseEntrySubline"
import { caseMetaLine } from "../rules/caseMetaLine"
import type { CaseNextEvent } from "../rules/caseSchedule"
import { StageBar } from "./StageBar"

interface CaseListEntryRowProps {
  readonly entry: DecoratedCaseEntry
  readonly meta: VeskoraCaseListEntry | undefined
  readonly next: CaseNextEvent | null
  readonly now: number
  /** True for the case that stands beside the list. */
  readonly selected: boolean
  /** True if the case's computer is away while others are connected. */
  readonly dimmed: boolean
  readonly onPress: (entry: DecoratedCaseEntry) => void
}

function NextEvent({ label, title, tone }: CaseNextEvent) {
  const isLate = tone === "red"
  return (
    <View className="ml-auto max-w-[60%] items-end gap-0.5">
      <RowText
        className={joinClasses("font-orvel-bold text-sm tabular-nums", isLate && "text-danger-foreground")}
      >
        {label}
      </RowText>
      <RowText
        className={joinClasses(
          "text-right text-xs",
          isLate ? "text-danger-foreground" : "text-foreground-muted"
        )}
      >
        {title}
      </RowText>
    </View>
  )
}

/** A case in the list: what it is, how far it has come, and what comes next. */
export function CaseListEntryRow(props: CaseListEntryRowProps) {
  const { dimmed, entry, meta, next, now, onPress, selected } = props
  const { environmentLabel, latestActivityAt, parts, threadCount } = entry
  const title = ownTitle(entry)
  const subline =
    meta === undefined
      ? caseEntrySubline({
          threadCount,
          latestLabel: latestActivityAt && formatCaseThreadTime(latestActivityAt, now),
          environmentLabel: parts === undefined ? environmentLabel : undefined
        })
      : caseMetaLine(meta)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={[`打开案件 ${title}`, parts?.place].filter(Boolean).join("，")}
      accessibilityHint={[subline, ...(next === null ? [] : [`${next.label} ${next.title}`])].join("，")}
      aria-current={selected || undefined}
      accessibilityState={{ selected }}
      onPress={() => onPress(entry)}
      className={joinClasses(
        "mx-2 min-h-16 flex-row items-center gap-3 px-2 py-3 active:bg-subtle",
        selected ? "rounded-2xl bg-subtle-strong" : "border-b border-separator",
        dimmed && "opacity-50"
      )}
    >
      <View>
        <KindTile label={caseBadge(title, meta?.causeOfAction)} />
        {next?.tone === "red" && (
          <View className="absolute -right-0.5 -top-0.5 h-2.5 w-2.5 rounded-full bg-danger-foreground" />
        )}
      </View>
      <View className="min-w-0 flex-1 flex-row flex-wrap items-center gap-x-3 gap-y-1">
        <View className="min-w-32 flex-1 gap-1">
          {/* Up to three lines: often only the end of a name tells one case from the next. */}
          <AppText numberOfLines={3} className="font-orvel-semibold text-base">
            {title}
          </AppText>
          {parts && <ComputerLine name={parts.place} />}
          <View className="flex-row items-center gap-2">
            {meta !== undefined && <StageBar {...meta.stage} />}
            <RowText className="min-w-0 shrink text-sm text-foreground-muted">{subline}</RowText>
          </View>
        </View>
        {next !== null && <NextEvent {...next} />}
      </View>
    </Pressable>
  )
}
