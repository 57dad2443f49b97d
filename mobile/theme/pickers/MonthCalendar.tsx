import { useState } from "react"
import { Pressable, View } from "react-native"
import { useUniwindTheme } from "../appearance/appearance"
import { LineIcon } from "../icons/LineIcon"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"
import { FittingText } from "../text/FittingText"
import { type CalendarDate, formatDateDisplay, localDateKey } from "../time/calendarDate"
import { useNow } from "../time/useNow"
import { CalendarWeeks } from "./CalendarWeeks"
import { chosenState } from "./chosenState"

const TABULAR = { fontVariant: ["tabular-nums" as const] }

/** Months counted on from the year 0, so that a step never has to turn a year. */
const monthOf = (date: CalendarDate): number => Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7)) - 1

function MonthStep({
  label,
  sign,
  onPress
}: {
  readonly label: string
  /** An icon's name, or a character. */
  readonly sign: "sf_chevron.left" | "sf_chevron.right" | "«" | "»"
  readonly onPress: () => void
}) {
  const colours = useUniwindTheme()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      className="h-11 w-11 shrink items-center justify-center rounded-full active:bg-subtle"
    >
      {sign === "«" || sign === "»" ? (
        <AppText className="text-xl text-icon-muted">{sign}</AppText>
      ) : (
        <LineIcon name={sign} size={16} color={colours["--color-icon-muted"]} />
      )}
    </Pressable>
  )
}

function DayCell({
  date,
  name,
  isOfMonth,
  selected,
  isToday,
  onPress
}: {
  readonly date: CalendarDate
  readonly name: string
  /** False for days of the months before and after, which are dimmed. */
  readonly isOfMonth: boolean
  readonly selected: boolean
  readonly isToday: boolean
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={name}
      {...chosenState(selected)}
      onPress={onPress}
      className="h-11 flex-1 items-center justify-center"
    >
      <View
        className={joinClasses(
          "h-10 w-10 items-center justify-center rounded-full",
          isToday && "border border-foreground-tertiary",
          selected && "border-0 bg-primary"
        )}
      >
        <AppText
          style={TABULAR}
          className={joinClasses(
            "text-base",
            !isOfMonth && "text-foreground-tertiary opacity-60",
            selected && "font-orvel-bold text-primary-foreground opacity-100"
          )}
        >
          {Number(date.slice(8))}
        </AppText>
      </View>
    </Pressable>
  )
}

interface MonthCalendarProps {
  /** The day chosen so far. The calendar opens at its month, or at the present month if no day is chosen. */
  readonly chosen: CalendarDate | ""
  readonly onChoose: (date: CalendarDate) => void
  /** What screen readers call a day. */
  readonly nameOf?: (date: CalendarDate) => string
}

/** A month to choose a day from. */
export function MonthCalendar({ chosen, nameOf = formatDateDisplay, onChoose }: MonthCalendarProps) {
  const today = localDateKey(new Date(useNow()))
  const [month, setMonth] = useState(() => monthOf(chosen || today))
  const [year, monthIndex] = [Math.floor(month / 12), month % 12]
  const shown = `${String(year).padStart(4, "0")}-${String(monthIndex + 1).padStart(2, "0")}`
  return (
    <>
      <View className="mt-2 flex-row items-center">
        <MonthStep label="上一年" sign="«" onPress={() => setMonth(month - 12)} />
        <MonthStep label="上个月" sign="sf_chevron.left" onPress={() => setMonth(month - 1)} />
        <View className="min-w-18 flex-1">
          <FittingText
            accessibilityLiveRegion="polite"
            numberOfLines={1}
            minimumFontScale={0.5}
            style={TABULAR}
            className="text-center font-orvel-medium text-base"
          >
            {`${year}年${monthIndex + 1}月`}
          </FittingText>
        </View>
        <MonthStep label="下个月" sign="sf_chevron.right" onPress={() => setMonth(month + 1)} />
        <MonthStep label="下一年" sign="»" onPress={() => setMonth(month + 12)} />
      </View>
      <CalendarWeeks
        date={`${shown}-01`}
        count={6}
        className="mt-1"
        names={{ className: "pb-1 text-sm text-foreground-muted" }}
      >
        {(date) => (
          <DayCell
            date={date}
            name={nameOf(date)}
            isOfMonth={date.startsWith(shown)}
            selected={date === chosen}
            isToday={date === today}
            onPress={() => {
              onChoose(date)
              setMonth(monthOf(date))
            }}
          />
        )}
      </CalendarWeeks>
    </>
  )
}
