import { Pressable } from "react-native"
import { tick } from "../../platform/screen/tick"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { useCopyText } from "../../theme/views/useCopyText"
import type { ThreadFeedActivity } from "../entries/feedActivity"
import { workEntryRowLabel } from "../entries/stepTexts"
import { isAlertRow, workLogRowAccessibilityLabel, workLogRowIconColorClassName } from "./statusLabels"
import { StepRowChevron } from "./ThreadDisclosureChevron"
import { ToolActivityIconView } from "./ToolActivityIconView"
import { needsFailureMark, workRowIcons } from "./workIcons"

interface ThreadWorkLogRowProps {
  readonly row: ThreadFeedActivity
  readonly onPress: () => void
}

/** A step that stands for itself, because it failed. */
export function ThreadWorkLogRow({ onPress, row }: ThreadWorkLogRowProps) {
  const { copied, copy } = useCopyText()
  const label = workEntryRowLabel(row.workEntry)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={workLogRowAccessibilityLabel(label, row)}
      accessibilityHint="查看这一步，长按复制"
      onPress={() => {
        tick()
        onPress()
      }}
      onLongPress={() => void copy(row.getCopyText(), { target: "thread-work-row", feedback: "selection" })}
      className="min-h-11 flex-row items-center gap-2 rounded-xl active:bg-subtle"
    >
      <ToolActivityIconView {...workRowIcons(row)} colorClassName={workLogRowIconColorClassName(row)} />
      <AppText
        numberOfLines={2}
        className={joinClasses(
          "min-w-0 flex-1 text-base text-foreground-muted",
          isAlertRow(row) && "font-orvel-medium text-adaptive-rose-600-400"
        )}
      >
        {label}
      </AppText>
      {copied && (
        <AppText className="font-orvel-medium text-3xs text-adaptive-emerald-700-400">已复制</AppText>
      )}
      {needsFailureMark(row) && (
        <SymbolView name="xmark" size={12} tintColorClassName="accent-danger-foreground" />
      )}
      <StepRowChevron />
    </Pressable>
  )
}
