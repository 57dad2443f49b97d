import { Pressable, View } from "react-native"
import { tick } from "../../platform/screen/tick"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import type { WorkToggleRow } from "../rows/threadFeedRow"
import { ShimmeringText } from "./ShimmeringText"
import { workGroupAccessibilityLabel, workGroupShowsUnfinished } from "./statusLabels"
import { StepRowChevron } from "./ThreadDisclosureChevron"
import { ToolActivityIconView } from "./ToolActivityIconView"
import { workGroupIcons } from "./workIcons"

interface ThreadWorkGroupToggleProps {
  readonly row: WorkToggleRow
  readonly onPress: () => void
}

/** What the agent did, on one line. A press shows it step by step. */
export function ThreadWorkGroupToggle({ onPress, row }: ThreadWorkGroupToggleProps) {
  const { hasFailure, hiddenCount, shimmer, summary } = row
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={workGroupAccessibilityLabel(summary, row)}
      accessibilityHint={`查看 ${hiddenCount} 个步骤`}
      onPress={() => {
        tick()
        onPress()
      }}
      className="min-h-11 flex-row items-center gap-2 rounded-xl active:bg-subtle"
    >
      <ToolActivityIconView {...workGroupIcons(row)} />
      {shimmer ? (
        <ShimmeringText text={summary} />
      ) : (
        <AppText numberOfLines={1} className="min-w-0 flex-1 text-base text-foreground-muted">
          {summary}
        </AppText>
      )}
      {hasFailure && <SymbolView name="xmark" size={12} tintColorClassName="accent-danger-foreground" />}
      {workGroupShowsUnfinished(row) && <UnfinishedMark />}
      <StepRowChevron />
    </Pressable>
  )
}

/** Marks a step that had not finished when its turn ended. */
export function UnfinishedMark() {
  return <View aria-hidden className="h-2 w-2 rounded-[2px] bg-foreground-tertiary" />
}
