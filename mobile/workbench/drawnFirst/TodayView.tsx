import type { ComponentType } from "react"
import { View } from "react-native"
import { ListNote } from "../../theme/views/ListNote"
import { SectionHeading } from "../../theme/views/SectionHeading"
import type { WorkbenchToggle } from "../data/useWorkbenchToggle"
import { NOT_EVERYTHING_KNOWN } from "../rules/headings"
import { findNextTodayEvent, othersOfDay, workbenchDayScheduleItems } from "../rules/schedule"
import { workbenchActionItems } from "../rules/toDo"
import type { WorkbenchItem } from "../rules/workbenchItems"
import { NextEventCard } from "./NextEventCard"
import type { TodoRowsProps } from "./todoRowsProps"
import { WorkbenchDayEventRow } from "./WorkbenchDayEventRow"

/** How many of the things to do are shown here. The rest is one touch away. */
const SHOWN = 3

export interface TodayViewProps {
  readonly items: ReadonlyArray<WorkbenchItem>
  /** How many later to-dos there are besides `items`, where those are only a part. */
  readonly moreToDo?: number
  /** True if every computer has told of its dates. A day without any is then free. */
  readonly isAllKnown: boolean
  readonly today: string
  /** True if all of today already stands beside this view. */
  readonly isDayBeside?: boolean
  readonly nowMinutes: number
  readonly toggle: WorkbenchToggle
  readonly onOpenCase: (item: WorkbenchItem) => void
  readonly onOpenAll: () => void
  readonly onShowPlace: (place: string) => void
  /** How the to-dos are drawn. */
  readonly Rows: ComponentType<TodoRowsProps>
}

/** What comes next, what else the day holds, and what waits for the lawyer. */
export function TodayView(props: TodayViewProps) {
  const {
    Rows,
    isAllKnown,
    isDayBeside = false,
    items,
    moreToDo = 0,
    nowMinutes,
    onOpenAll,
    onOpenCase,
    onShowPlace,
    today,
    toggle
  } = props
  const nextEvent = findNextTodayEvent(items, today, nowMinutes)
  const ofToday = workbenchDayScheduleItems(items, today)
  const actions = workbenchActionItems(items, today, toggle.kept)
  const first = actions.slice(0, SHOWN)
  const others = othersOfDay(ofToday, [nextEvent?.item, ...first])
  const open = actions.filter(({ completed }) => !completed).length + moreToDo
  return (
    <View className="gap-6">
      {nextEvent && (
        <NextEventCard
          nextEvent={nextEvent}
          nowMinutes={nowMinutes}
          onOpen={onOpenCase}
          onShowPlace={onShowPlace}
        />
      )}
      {others.length > 0 && !isDayBeside && (
        <View>
          <SectionHeading title={nextEvent ? "今天其他安排" : "今天的安排"} count={others.length} />
          {others.map((item) => (
            <WorkbenchDayEventRow key={item.id} item={item} today={today} onOpen={onOpenCase} />
          ))}
        </View>
      )}
      {actions.length === 0 ? (
        <ListNote
          text={
            !isAllKnown ? NOT_EVERYTHING_KNOWN : ofToday.length > 0 ? "今天没有其他要办的事" : "今天没有安排"
          }
        />
      ) : (
        <View>
          <SectionHeading
            title="要你处理"
            count={open}
            action={open > 0 ? { label: `全部 ${open} 件`, onPress: onOpenAll } : undefined}
          />
          <Rows items={first} today={today} toggle={toggle} onOpen={onOpenCase} />
        </View>
      )}
    </View>
  )
}
