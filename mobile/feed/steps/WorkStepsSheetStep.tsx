import { useState } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { tick } from "../../platform/screen/tick"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { copyTextWithHaptic } from "../../theme/text/copyText"
import { isAlertRow, workLogRowAccessibilityLabel, workLogRowIconColorClassName } from "./statusLabels"
import { ThreadDisclosureChevron } from "./ThreadDisclosureChevron"
import { UnfinishedMark } from "./ThreadWorkGroupToggle"
import { ToolActivityIconView } from "./ToolActivityIconView"
import { workRowIcons } from "./workIcons"
import { WorkLogRowDetailContent } from "./WorkLogRowDetailContent"
import { type WorkStepsSheetContent, workStepTexts } from "./workSteps"

interface WorkStepsSheetStepProps {
  readonly step: WorkStepsSheetContent["steps"][number]
  readonly first: boolean
  readonly last: boolean
}

/** One step on the line from the first to the last. */
export function WorkStepsSheetStep({ first, last, step }: WorkStepsSheetStepProps) {
  const [isOpened, setIsOpened] = useState(false)
  const { canExpand, getDetail, result, title } = workStepTexts(step)
  const expanded = isOpened && canExpand
  const icons = workRowIcons(step)
  const hint = canExpand ? `${expanded ? "收起" : "展开"}明细，长按复制` : "长按复制"
  const toggle = () => {
    tick()
    setIsOpened(!isOpened)
  }
  return (
    <View className="flex-row gap-2.5">
      <View className="w-[22px] items-center">
        {!(first && last) && (
          <View
            className={joinClasses(
              "absolute w-px bg-border",
              first ? "top-[22px] bottom-0" : last ? "top-0 h-[22px]" : "inset-y-0"
            )}
          />
        )}
        <View className="mt-[11px] h-[22px] w-[22px] items-center justify-center rounded-full bg-sheet-solid">
          {step.live === true ? (
            <ActivityIndicator size={14} colorClassName="accent-icon-subtle" />
          ) : (
            <ToolActivityIconView {...icons} colorClassName={workLogRowIconColorClassName(step)} />
          )}
        </View>
      </View>
      <View className="min-w-0 flex-1 pb-1">
        <Pressable
          accessibilityRole={canExpand ? "button" : undefined}
          accessibilityLabel={workLogRowAccessibilityLabel(
            result === null ? title : `${title}：${result}`,
            step
          )}
          accessibilityHint={hint}
          aria-expanded={canExpand ? expanded : undefined}
          onPress={canExpand ? toggle : undefined}
          onLongPress={() =>
            copyTextWithHaptic(step.getCopyText(), { target: "thread-work-row", feedback: "selection" })
          }
          className={joinClasses("min-h-11 justify-center py-2", canExpand && "active:opacity-70")}
        >
          <View className="flex-row items-center gap-2">
            <AppText
              numberOfLines={expanded ? undefined : 2}
              className={joinClasses(
                "min-w-0 flex-1 text-base",
                isAlertRow(step) && "font-orvel-medium text-adaptive-rose-600-400"
              )}
            >
              {title}
            </AppText>
            {step.status === "failure" && (
              <SymbolView name="xmark" size={12} tintColorClassName="accent-danger-foreground" />
            )}
            {step.unfinished === true && <UnfinishedMark />}
            {canExpand && <ThreadDisclosureChevron expanded={expanded} collapsedDirection="down" size={13} />}
          </View>
          {result !== null && (
            <AppText numberOfLines={expanded ? undefined : 2} className="text-sm text-foreground-muted">
              {result}
            </AppText>
          )}
        </Pressable>
        {expanded && (
          <View className="mb-2 border-l border-border pl-3">
            <WorkLogRowDetailContent row={step} text={getDetail()} />
          </View>
        )}
      </View>
    </View>
  )
}
