import { useState } from "react"
import { Pressable } from "react-native"
import { haptics } from "../../platform/screen/haptics"
import { tryCopyTextWithHaptic } from "../../theme/copyText"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { workEntryRowLabel } from "../entries/stepTexts"
import type { ThreadFeedActivity } from "../entries/feedActivity"
import { isAlertRow, workLogRowAccessibilityLabel, workLogRowIconColorClassName } from "./statusLabels"
import { StepRowChevron } from "./ThreadDisclosureChevron"
import { ToolActivityIconView } from "./ToolActivityIconView"
import { workRowIcons } from "./workIcons"

const COPIED_MS = 1200

interface ThreadWorkLogRowProps {
  readonly row: ThreadFeedActivity
  readonly onPress: () => void
}

/** A step that stands for itself, because it failed. */
export function ThreadWorkLogRow({ onPress, row }: ThreadWorkLogRowProps) {
  const [isCopied, setIsCopied] = useState(false)
  const label = workEntryRowLabel(row.workEntry)
  const copy = async () => {
    if (
      !(await tryCopyTextWithHaptic(row.getCopyText(), { target: "thread-work-row", feedback: "selection" }))
    ) {
      return
    }
    setIsCopied(true)
    setTimeout(() => setIsCopied(false), COPIED_MS)
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={workLogRowAccessibilityLabel(label, row)}
      accessibilityHint="查看这一步，长按复制"
      onPress={() => {
        haptics.selection().catch(() => undefined)
        onPress()
      }}
      onLongPress={() => void copy()}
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
      {isCopied && (
        <AppText className="font-orvel-medium text-3xs text-adaptive-emerald-600-400">已复制</AppText>
      )}
      <StepRowChevron />
    </Pressable>
  )
}
