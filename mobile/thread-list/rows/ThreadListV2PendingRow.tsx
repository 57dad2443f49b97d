import { memo } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { RowText, RowTextWithEnd } from "../../theme/text/AppText"
import { PendingTaskMenu, type PendingTaskRowProps, usePendingTaskButton } from "./pendingTaskParts"

/** A task that only this phone knows of. */
export const ThreadListV2PendingRow = memo(function ThreadListV2PendingRow(props: PendingTaskRowProps) {
  const { environmentLabel, pendingTask, projectTitle } = props
  const { button, icon, text } = usePendingTaskButton(props)
  return (
    <View className="flex-row items-center">
      <Pressable {...button} className="min-h-16 min-w-0 flex-1 flex-row items-center active:bg-subtle">
        <View className="w-9 items-center">
          <SymbolView name={icon} size={15} tintColorClassName="accent-icon-muted" />
        </View>
        <View className="min-w-0 flex-1 py-2.5">
          <RowText className="font-orvel-medium text-base">{pendingTask.title}</RowText>
          <View className="mt-0.5 flex-row">
            <RowTextWithEnd
              className="text-sm text-foreground-muted"
              end={environmentLabel === null ? "" : ` · ${environmentLabel}`}
            >
              {[text, projectTitle].filter(Boolean).join(" · ")}
            </RowTextWithEnd>
          </View>
        </View>
      </Pressable>
      <PendingTaskMenu pendingTask={pendingTask} />
    </View>
  )
})
