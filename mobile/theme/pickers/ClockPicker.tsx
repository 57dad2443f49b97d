import { Pressable, View } from "react-native"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"
import { chosenState } from "./chosenState"

const range = (from: number, count: number, step = 1) =>
  Array.from({ length: count }, (_, index) => from + index * step)

const TABULAR = { fontVariant: ["tabular-nums" as const] }

const written = (part: number): string => String(part).padStart(2, "0")

function Parts({
  chosen,
  onChoose,
  parts,
  title,
  unit
}: {
  readonly title: string
  readonly unit: string
  readonly parts: ReadonlyArray<number>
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
                  {unit === "分" ? written(part) : part}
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

/** A time of day in two touches, to five minutes. It is written HH:MM. */
export function ClockPicker({
  chosen,
  onChoose
}: {
  readonly chosen: string
  readonly onChoose: (time: string) => void
}) {
  const [hour = 0, minute = 0] = chosen.split(":").map(Number)
  const hours = {
    unit: "点",
    chosen: hour,
    onChoose: (next: number) => onChoose(`${written(next)}:${written(minute)}`)
  }
  return (
    <>
      <Parts {...hours} title="上午" parts={MORNING} />
      <Parts {...hours} title="下午" parts={AFTERNOON} />
      <Parts
        title="分钟"
        unit="分"
        parts={MINUTES}
        chosen={minute}
        onChoose={(next) => onChoose(`${written(hour)}:${written(next)}`)}
      />
    </>
  )
}
