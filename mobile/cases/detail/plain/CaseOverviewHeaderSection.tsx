import { View } from "react-native"
import { SectionHeading } from "../../../theme/views/SectionHeading"
import { QuickActionCard } from "../QuickActionCard"
import { type ScheduleProps, ScheduleRows } from "./ScheduleRows"

const MOST_SHOWN = 3

/** Stands above the conversations of a case: buttons for what is done most, and what comes next. */
export function CaseOverviewHeaderSection({
  conversationCount,
  onAsk,
  onOpenFiles,
  onOpenSchedule,
  ...rows
}: ScheduleProps & {
  readonly conversationCount: number | undefined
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
          className="px-1"
          title="近期关键节点"
          {...(rows.whyNoDates === null && { count: rows.items.length })}
          action={{ label: "查看全部", onPress: onOpenSchedule }}
        />
        <ScheduleRows {...rows} items={rows.items.slice(0, MOST_SHOWN)} emptyText="近期暂无关键排期或待办" />
      </View>
      <SectionHeading
        className="px-1"
        title="对话"
        {...(conversationCount !== undefined && { count: conversationCount })}
      />
    </View>
  )
}
