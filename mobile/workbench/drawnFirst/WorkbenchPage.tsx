import type { ReactNode } from "react"
import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { FittingText } from "../../theme/text/FittingText"
import { type HeaderTitle, workbenchHeaderTitle, workbenchSubrowModel } from "../rules/headings"
import { NOTHING_TICKED, workbenchActionItems } from "../rules/toDo"
import { DaySchedule } from "./DaySchedule"
import { TodayView, type TodayViewProps } from "./TodayView"
import type { WorkbenchDay } from "./useWorkbenchDay"
import { WeekStrip } from "./WeekStrip"
import { WorkbenchSubRow } from "./WorkbenchSubRow"

/** Beside another pane the date stands in that pane's own header. */
export const paneTitleOf = (selectedDate: string, today: string) => {
  const { primary, secondary } = workbenchHeaderTitle(selectedDate, today, "week")
  return { title: primary, subtitle: secondary ?? "" }
}

function DayTitle({ primary, secondary }: HeaderTitle) {
  return (
    <FittingText
      accessibilityRole="header"
      numberOfLines={1}
      minimumFontScale={0.6}
      className="font-orvel-bold text-2xl"
    >
      {primary}
      {secondary !== null && (
        <AppText className="font-orvel-medium text-2xl text-foreground-muted">{`  ${secondary}`}</AppText>
      )}
    </FittingText>
  )
}

export interface WorkbenchPageProps extends Omit<TodayViewProps, "isDayBeside" | "nowMinutes" | "today"> {
  readonly day: WorkbenchDay
  /** True if there is room for the month beside what is to be done. */
  readonly isWide: boolean
  /** Says why there is nothing to show. Null where there is. */
  readonly absence: ReactNode
  /** Says which computers have not sent their dates just now, and how old the shown ones are. */
  readonly age: ReactNode
}

/** The lawyer's day at a glance, from all computers. */
export function WorkbenchPage(props: WorkbenchPageProps) {
  const { absence, age, day, isAllKnown, isWide, items, moreToDo = 0, onOpenCase } = props
  const { nowMinutes, select, selectedDate, step, today, toggleMode } = day
  const mode = isWide ? "month" : day.mode
  const isToday = selectedDate === today
  const calendar = (
    <View className="gap-2">
      <WorkbenchSubRow
        text={workbenchSubrowModel({
          items,
          actionCount: workbenchActionItems(items, today, NOTHING_TICKED.kept).length + moreToDo,
          isAllKnown: isAllKnown && absence === null,
          selectedDate,
          today,
          mode
        })}
        onBackToToday={isToday ? null : () => select(today)}
        steps={mode === "month" ? "月" : "周"}
        onStep={(by) => step(mode, by)}
      />
      {age}
      <WeekStrip
        items={items}
        today={today}
        selectedDate={selectedDate}
        mode={mode}
        onSelect={select}
        onToggleMode={isWide ? undefined : toggleMode}
      />
    </View>
  )
  const todayView = absence ?? (
    <TodayView {...props} today={today} nowMinutes={nowMinutes} isDayBeside={isWide && isToday} />
  )
  const schedule = (
    <DaySchedule
      items={items}
      isAllKnown={isAllKnown}
      date={selectedDate}
      today={today}
      onOpenCase={onOpenCase}
    />
  )
  return isWide ? (
    <View className="flex-row gap-8">
      <View className="w-[330px] shrink gap-5">
        {calendar}
        {absence === null && schedule}
      </View>
      <View className="min-w-0 flex-1">{todayView}</View>
    </View>
  ) : (
    <>
      <View>
        <DayTitle {...workbenchHeaderTitle(selectedDate, today, mode)} />
        {calendar}
      </View>
      {absence !== null || (isToday && mode === "week") ? todayView : schedule}
    </>
  )
}
