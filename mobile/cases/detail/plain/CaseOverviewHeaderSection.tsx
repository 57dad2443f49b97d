import { Pressable, View } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { AppText } from "../../../theme/text/AppText"
import { SectionHeading } from "../../../workbench/views/SectionHeading"
import type { TodoRowsProps } from "../../../workbench/views/TodoRows"
import { ScheduleRows } from "./ScheduleRows"

const MOST_SHOWN = 3

function QuickActionCard({
  icon,
  label,
  onPress
}: {
  readonly icon: SymbolName
  readonly label: string
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      className="min-h-16 min-w-0 flex-1 items-center justify-center gap-1 rounded-2xl bg-card px-1 py-2 active:opacity-70"
    >
      <SymbolView name={icon} size={20} tintColorClassName="accent-icon" />
      <AppText numberOfLines={1} className="font-orvel-medium text-sm">
        {label}
      </AppText>
    </Pressable>
  )
}

/** Above the conversations of a case: what is begun most, and what comes next. */
export function CaseOverviewHeaderSection({
  conversationCount,
  onAsk,
  onOpenFiles,
  onOpenSchedule,
  ...rows
}: TodoRowsProps & {
  readonly conversationCount: number
  readonly onAsk: () => void
  readonly onOpenSchedule: () => void
  readonly onOpenFiles: () => void
}) {
  return (
    <View className="gap-5 px-4 pb-2">
      <View className="flex-row gap-2">
        <QuickActionCard icon="doc.badge.plus" label="新对话" onPress={onAsk} />
        <QuickActionCard icon="calendar" label="排期与待办" onPress={onOpenSchedule} />
        <QuickActionCard icon="folder" label="案卷材料" onPress={onOpenFiles} />
      </View>
      <View>
        <SectionHeading
          title="近期关键节点"
          count={rows.items.length}
          action={{ label: "查看全部", onPress: onOpenSchedule }}
        />
        <ScheduleRows {...rows} items={rows.items.slice(0, MOST_SHOWN)} emptyText="近期暂无关键排期或待办" />
      </View>
      <SectionHeading title="对话" count={conversationCount} />
    </View>
  )
}
