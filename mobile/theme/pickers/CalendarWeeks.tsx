import { Fragment, type ReactNode } from "react"
import { View } from "react-native"
import { joinClasses } from "../joinClasses"
import { AppText, type AppTextProps } from "../text/AppText"
import { type CalendarDate, shortWeekday, weeksAround } from "../time/calendarDate"

interface CalendarWeeksProps {
  readonly date: CalendarDate
  /** 1 for the week of `date`, 5 or 6 for that many weeks of its month. */
  readonly count: 1 | 5 | 6
  readonly className: string
  /** How the names of the weekdays are drawn. */
  readonly names: Pick<AppTextProps, "allowFontScaling" | "className">
  /** Draws one day, which takes a seventh of the width. */
  readonly children: (date: CalendarDate) => ReactNode
}

/** Days under the names of their weekdays. Every calendar is made of this, so that all weeks begin on the same day. */
export function CalendarWeeks({ children: drawDay, className, count, date, names }: CalendarWeeksProps) {
  const weeks = weeksAround(date, count)
  return (
    <View className={className}>
      <View className="flex-row">
        {weeks[0]!.map(shortWeekday).map((name) => (
          <AppText key={name} {...names} className={joinClasses("flex-1 text-center", names.className)}>
            {name}
          </AppText>
        ))}
      </View>
      {weeks.map((days) => (
        <View key={days[0]} className="flex-row">
          {days.map((day) => (
            <Fragment key={day}>{drawDay(day)}</Fragment>
          ))}
        </View>
      ))}
    </View>
  )
}
