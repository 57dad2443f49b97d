import { Pressable, View } from "react-native"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"
import { halfOfDay, hourLabel } from "../time/clockLabel"
import { type ClockTime, clockTimeAt, minutesAfterMidnight } from "../time/clockTime"
import { chosenState } from "./chosenState"

const range = (from: number, count: number, step = 1) =>
  Array.from({ length: count }, (_, index) => from + index * step)

const TABULAR = { fontVariant: ["tabular-nums" as const] }

const minuteLabel = (minute: number): string => String(minute).padStart(2, "0")

function Parts({
  chosen,
  labelOf,
  onChoose,
  parts,
  title,
  unit
}: {
  readonly title: string
  readonly unit: string
  readonly parts: ReadonlyArray<number>
  readonly labelOf: (part: number) => string
  readonly chosen: number
  readonly onChoose: (part: number) => void
}) {
  return (
    <>
      <AppText className="mt-2 px-2 text-sm text-foreground-muted">{title}</AppText>
      <View className="flex-row flex-wrap">
        {parts.map((part) => {
          const isChosen = part === chosen
          return (
            <Pressable
              key={part}
              accessibilityRole="button"
              accessibilityLabel={`${part}${unit}`}
              {...chosenState(isChosen)}
              onPress={() => onChoose(part)}
              className="h-11 w-[16.66%] items-center justify-center"
            >
              <View
                className={joinClasses(
                  "h-10 w-full items-center justify-center rounded-full active:bg-subtle",
                  isChosen && "bg-primary"
                )}
              >
                <AppText
                  style={TABULAR}
                  className={joinClasses("text-base", isChosen && "font-orvel-bold text-primary-foreground")}
                >
                  {labelOf(part)}
                </AppText>
              </View>
            </Pressable>
          )
        })}
      </View>
    </>
  )
}

const MORNING = range(0, 12)
const AFTERNOON = range(12, 12)
const MINUTES = range(0, 12, 5)

/** Lets the user choose a time of day in two touches, to five minutes. */
export function ClockPicker({
  chosen,
  onChoose
}: {
  readonly chosen: ClockTime
  readonly onChoose: (time: ClockTime) => void
}) {
  const minutes = minutesAfterMidnight(chosen) ?? 0
  const [hour, minute] = [Math.floor(minutes / 60), minutes % 60]
  const choose = (hours: number, rest: number) => onChoose(clockTimeAt(hours * 60 + rest))
  const hours = {
    unit: "点",
    chosen: hour,
    labelOf: hourLabel,
    onChoose: (next: number) => choose(next, minute)
  }
  return (
    <>
      <Parts {...hours} title={halfOfDay(0)} parts={MORNING} />
      <Parts {...hours} title={halfOfDay(12)} parts={AFTERNOON} />
      <Parts
        title="分钟"
        unit="分"
        parts={MINUTES}
        chosen={minute}
        labelOf={minuteLabel}
        onChoose={(next) => choose(hour, next)}
      />
    </>
  )
}
