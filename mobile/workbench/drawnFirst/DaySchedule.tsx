import { View } from "react-native"
import { ListNote } from "../../theme/views/ListNote"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { NOT_EVERYTHING_KNOWN } from "../rules/headings"
import { workbenchDayScheduleItems } from "../rules/schedule"
import type { WorkbenchItem } from "../rules/workbenchItems"
import { WorkbenchDayEventRow } from "./WorkbenchDayEventRow"

export function DaySchedule({
  date,
  isAllKnown,
  items,
  onOpenCase,
  today
}: {
  readonly items: ReadonlyArray<WorkbenchItem>
  readonly isAllKnown: boolean
  readonly date: string
  readonly today: string
  readonly onOpenCase: (item: WorkbenchItem) => void
}) {
  const ofDay = workbenchDayScheduleItems(items, date)
  if (ofDay.length === 0) return <ListNote text={isAllKnown ? "这天没有安排" : NOT_EVERYTHING_KNOWN} />
  return (
    <View>
      <SectionHeading title="这天" count={ofDay.length} />
      {ofDay.map((item) => (
        <WorkbenchDayEventRow key={item.id} item={item} today={today} onOpen={onOpenCase} />
      ))}
    </View>
  )
}
