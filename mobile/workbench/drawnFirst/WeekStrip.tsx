import { Pressable, View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"
import { CalendarWeeks } from "../../theme/pickers/CalendarWeeks"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"
import { type CalendarDate, weekdayLabel, weeksOfMonth } from "../../theme/time/calendarDate"
import type { WorkbenchCalendarMode } from "../rules/headings"
import { dotsByDay, type WorkbenchTone } from "../rules/tones"
import type { WorkbenchItem } from "../rules/workbenchItems"

/** What a screen reader says for each dot. */
const SPOKEN: Readonly<Record<WorkbenchTone, string>> = {
  red: "有逾期",
  orange: "有期限",
  blue: "有开庭",
  violet: "有会见",
  gray: "有安排"
}

/** The colours of the dots. Urgent items are red, and hearings have a colour of their own. */
const DOTS: Readonly<Record<WorkbenchTone, string>> = {
  red: "bg-danger-foreground",
  orange: "bg-danger-foreground",
  blue: "bg-foreground",
  violet: "bg-foreground-tertiary",
  gray: "bg-foreground-tertiary"
}

function Day({
  date,
  dots,
  isOfMonth,
  isSelected,
  isToday,
  month,
  onSelect
}: {
  readonly date: CalendarDate
  readonly dots: ReadonlyArray<WorkbenchTone>
  readonly isToday: boolean
  readonly isSelected: boolean
  readonly isOfMonth: boolean
  /** The month of the chosen day. */
  readonly month: string
  readonly onSelect: (date: string) => void
}) {
  const day = Number(date.slice(8))
  const number = () => {
    if (isSelected) return "font-orvel-bold text-screen"
    if (isToday) return "font-orvel-bold"
    return isOfMonth ? "font-orvel-medium" : "font-orvel-medium text-foreground-muted"
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${weekdayLabel(date)} ${day}日${isToday ? "，今天" : ""}`}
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
  /** Left out where the user can't switch between week and month. */
  readonly onToggleMode?: (() => void) | undefined
}

/** The week of the chosen day, or its month, with dots for what is due. */
export function WeekStrip(props: WeekStripProps) {
  const { items, mode, onSelect, onToggleMode, selectedDate, today } = props
  const dotsOf = dotsByDay(items, today)
  const month = selectedDate.slice(0, 7)
  return (
    <View className="gap-1">
      <CalendarWeeks
        date={selectedDate}
        count={mode === "month" ? weeksOfMonth(selectedDate) : 1}
        className="gap-1"
        names={{ allowFontScaling: false, className: "text-[12px] leading-[16px] text-foreground-muted" }}
      >
        {(date) => (
          <Day
            date={date}
            dots={dotsOf(date)}
            isToday={date === today}
            isSelected={date === selectedDate}
            month={month}
            isOfMonth={mode === "week" || date.startsWith(month)}
            onSelect={onSelect}
          />
        )}
      </CalendarWeeks>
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
