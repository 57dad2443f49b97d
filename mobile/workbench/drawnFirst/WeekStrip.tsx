import { Pressable, View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"
import { monthGridRange, weekDots, weekRangeForDate, type WorkbenchWeekDay } from "../rules/calendar"
import type { WorkbenchCalendarMode } from "../rules/headings"
import type { WorkbenchTone } from "../rules/tones"
import type { WorkbenchItem } from "../rules/workbenchItems"

/** What each dot stands for, for whoever does not see it. */
const SPOKEN: Readonly<Record<WorkbenchTone, string>> = {
  red: "有逾期",
  orange: "有期限",
  blue: "有开庭",
  violet: "有会见",
  gray: "有安排"
}

/** What presses is red; a hearing stands out from the rest. */
const DOTS: Readonly<Record<WorkbenchTone, string>> = {
  red: "bg-danger-foreground",
  orange: "bg-danger-foreground",
  blue: "bg-foreground",
  violet: "bg-foreground-tertiary",
  gray: "bg-foreground-tertiary"
}

function Day({
  day: { date, day, dots, isToday, weekday },
  isOfMonth,
  isSelected,
  month,
  onSelect
}: {
  readonly day: WorkbenchWeekDay
  readonly isSelected: boolean
  readonly isOfMonth: boolean
  /** That of the chosen day. */
  readonly month: string
  readonly onSelect: (date: string) => void
}) {
  const number = () => {
    if (isSelected) return "font-orvel-bold text-screen"
    if (isToday) return "font-orvel-bold"
    return isOfMonth ? "font-orvel-medium" : "font-orvel-medium text-foreground-muted"
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`周${weekday} ${day}日${isToday ? "，今天" : ""}`}
      accessibilityHint={[
        ...(date.startsWith(month) ? [] : [`${Number(date.slice(5, 7))}月`]),
        ...dots.map((tone) => SPOKEN[tone])
      ].join("，")}
      {...chosenState(isSelected)}
      onPress={() => onSelect(date)}
      className={joinClasses(
        "min-h-11 flex-1 items-center gap-1 pb-1 active:opacity-60",
        !isOfMonth && !isSelected && "opacity-55"
      )}
    >
      <View
        className={joinClasses(
          "h-9 w-9 items-center justify-center rounded-full",
          isSelected && "bg-foreground",
          !isSelected && isToday && "border-[1.5px] border-foreground"
        )}
      >
        <AppText
          allowFontScaling={false}
          className={joinClasses("text-[17px] leading-[22px] tabular-nums", number())}
        >
          {day}
        </AppText>
      </View>
      <View className="h-1 flex-row gap-[3px]">
        {dots.map((tone) => (
          <View key={tone} className={`h-1 w-1 rounded-full ${DOTS[tone]}`} />
        ))}
      </View>
    </Pressable>
  )
}

interface WeekStripProps {
  readonly items: ReadonlyArray<WorkbenchItem>
  readonly today: string
  readonly selectedDate: string
  readonly mode: WorkbenchCalendarMode
  readonly onSelect: (date: string) => void
  /** Without it the days stay as they are. */
  readonly onToggleMode?: (() => void) | undefined
}

/** The week of the chosen day, or the weeks of its month, with dots for what is due. */
export function WeekStrip(props: WeekStripProps) {
  const { items, mode, onSelect, onToggleMode, selectedDate, today } = props
  const range = (mode === "month" ? monthGridRange : weekRangeForDate)(selectedDate)!
  const { monthPrefix } = range
  const days = weekDots(items, today, range)
  const weeks = Array.from({ length: days.length / 7 }, (_, week) => days.slice(week * 7, week * 7 + 7))
  return (
    <View className="gap-1">
      <View className="flex-row">
        {weeks[0]!.map(({ weekday }) => (
          <AppText
            key={weekday}
            allowFontScaling={false}
            className="flex-1 text-center text-[12px] leading-[16px] text-foreground-muted"
          >
            {weekday}
          </AppText>
        ))}
      </View>
      {weeks.map((week) => (
        <View key={week[0]!.date} className="flex-row">
          {week.map((day) => (
            <Day
              key={day.date}
              day={day}
              isSelected={day.date === selectedDate}
              month={selectedDate.slice(0, 7)}
              isOfMonth={monthPrefix === null || day.date.startsWith(monthPrefix)}
              onSelect={onSelect}
            />
          ))}
        </View>
      ))}
      {onToggleMode && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={mode === "month" ? "收起为一周" : "展开整月"}
          onPress={onToggleMode}
          hitSlop={{ top: 10, bottom: 10 }}
          className="h-6 items-center justify-center active:opacity-50"
        >
          <View className="h-1 w-9 rounded-full bg-subtle-strong" />
        </Pressable>
      )}
    </View>
  )
}
