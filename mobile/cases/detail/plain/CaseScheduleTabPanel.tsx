import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { Button } from "../../../theme/views/Button"
import { SectionHeading } from "../../../theme/views/SectionHeading"
import { type CaseSchedule, partitionCaseScheduleItems } from "../../rules/caseScheduleItems"
import { type ScheduleProps, ScheduleRows } from "./ScheduleRows"

const GROUPS: ReadonlyArray<readonly [group: keyof CaseSchedule, title: string, emptyText: string]> = [
  ["urgent", "紧急与逾期", "暂无紧急或逾期事项"],
  ["upcoming", "近期排期", "暂无近期排期安排"],
  ["undated", "未定期待办", "暂无未定期待办"]
]

/** All that is open in a case. */
export function CaseScheduleTabPanel(props: ScheduleProps & { readonly caseRef: ScopedProjectRef }) {
  const navigation = useNavigation()
  const { caseRef, ...rows } = props
  if (rows.whyNoDates !== null) {
    return (
      <View className="px-4">
        <ScheduleRows {...rows} emptyText="" />
      </View>
    )
  }
  const schedule = partitionCaseScheduleItems(rows.items, rows.today)
  return (
    <View className="gap-5 px-4">
      {GROUPS.map(([group, title, emptyText]) => (
        <View key={group}>
          <SectionHeading className="px-1" title={title} count={schedule[group].length} />
          <ScheduleRows {...rows} items={schedule[group]} emptyText={emptyText} />
        </View>
      ))}
      <Button
        label="打开完整待办清单管理"
        look="quiet"
        onPress={() => navigation.navigate("WorkbenchTasks", caseRef)}
      />
    </View>
  )
}
