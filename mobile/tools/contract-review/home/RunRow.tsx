import { Pressable, View } from "react-native"
import { CaseFileTypeIcon } from "../../../docket/files/CaseFileTypeIcon"
import { TONE_TEXT_CLASS } from "../../../markdown/cards/tones"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText, RowText, RowTextWithEnd } from "../../../theme/text/AppText"
import { ROW_LINE } from "../../../theme/views/rows/RowGroup"
import { StatusChip } from "../../widgets/Labels"
import { sourceTitle } from "../rules/contractFiles"
import { listRowSubtitle } from "../rules/reviewTexts"
import { normalizeStatus, scoreBand } from "../rules/reviewValues"
import type { ReviewRunListEntry } from "../service/useContractReviewList"

const CHIPS = {
  analyzing: { label: "读合同中" },
  awaiting_confirm: { label: "待确认" },
  reviewing: { label: "审查中" },
  completed: { label: "已完成", tone: "green" },
  failed: { label: "失败", tone: "red" }
} as const

interface RunRowProps {
  readonly run: ReviewRunListEntry
  readonly onPress: () => void
}

export function RunRow({ onPress, run }: RunRowProps) {
  const { score, sourceName } = run
  const status = normalizeStatus(run.status)
  const subtitle = listRowSubtitle(run)
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className={`min-h-16 flex-row items-center gap-3.5 px-4 py-3 active:bg-subtle ${ROW_LINE}`}
    >
      <CaseFileTypeIcon name={sourceName} size={28} />
      <View className="min-w-0 flex-1 gap-0.5">
        <RowText lines={2} className="font-orvel-medium text-base">
          {sourceTitle(sourceName)}
        </RowText>
        <RowTextWithEnd end={subtitle.end} className="text-sm text-foreground-muted">
          {subtitle.start}
        </RowTextWithEnd>
      </View>
      {status === "completed" && score !== null ? (
        <AppText
          accessibilityLabel={`${score} 分，${scoreBand(score).label}`}
          className={joinClasses("font-orvel-bold text-2xl", TONE_TEXT_CLASS[scoreBand(score).tone])}
        >
          {score}
        </AppText>
      ) : (
        <StatusChip {...CHIPS[status]} />
      )}
    </Pressable>
  )
}
