import { useState } from "react"
import { Pressable, View } from "react-native"
import { tick } from "../../platform/screen/tick"
import { chosenState } from "../../theme/pickers/chosenState"
import { type StewardPalette, stewardPalette, useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { NOT_EVERYTHING_KNOWN } from "../../workbench/rules/headings"
import { startLabel, type WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { StewardText } from "../look/StewardText"
import { Dot, PageCard } from "../pages/PageCard"
import { EventName } from "./EventName"
import { type TodayWeekDay, weekAhead, type WeekMark, weekMark } from "./weekAhead"

const FIRST_ITEMS = 4

const markColor = (mark: WeekMark, palette: StewardPalette): string =>
  ({ hearing: palette.danger, deadline: palette.signal, task: palette.slateDot })[mark]

const SPOKEN: Readonly<Record<WeekMark, string>> = { hearing: "有开庭", deadline: "有期限", task: "有待办" }

interface DayPillProps {
  readonly day: TodayWeekDay
  readonly isSelected: boolean
  readonly onPress: () => void
}

function DayPill({ day, isSelected, onPress }: DayPillProps) {
  const palette = useStewardPalette()
  // The selected day has the colours of the other appearance, and its dots too.
  const dots = isSelected ? stewardPalette(!palette.dark) : palette
  const color = isSelected ? "inkAccentFg" : "fgPrimary"
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={[
        day.isToday ? "今天" : `周${day.label}`,
        day.monthDay,
        ...day.marks.map((mark) => SPOKEN[mark])
      ].join("，")}
      {...chosenState(isSelected)}
      onPress={onPress}
      className="min-w-0 flex-1 items-center gap-0.5 py-2 active:opacity-70"
      style={{
        borderRadius: VESKORA_RADIUS["2xl"],
        borderWidth: 1,
        borderColor: !isSelected && day.isToday ? palette.signal : "transparent",
        backgroundColor: isSelected ? palette.inkAccent : "transparent"
      }}
    >
      <StewardText
        size={12}
        color={isSelected ? "inkAccentFg" : "fgMuted"}
        allowFontScaling={false}
        style={isSelected && { opacity: 0.72 }}
      >
        {day.label}
      </StewardText>
      <StewardText size={17} weight="semibold" color={color} tabular allowFontScaling={false}>
        {day.dayNum}
      </StewardText>
      <View className="h-[5px] flex-row gap-[3px]">
        {day.marks.map((mark) => (
          <Dot key={mark} size={5} color={markColor(mark, dots)} />
        ))}
      </View>
    </Pressable>
  )
}

function DayItem({ item }: { readonly item: WorkbenchItem }) {
  const palette = useStewardPalette()
  const start = startLabel(item)
  return (
    <View className="min-h-9 flex-row items-center gap-2.5 py-1">
      <Dot color={markColor(weekMark(item), palette)} />
      <EventName item={item} />
      {start !== null && (
        <StewardText size={12.5} color="fgMuted" tabular style={{ flexShrink: 0 }}>
          {start}
        </StewardText>
      )}
    </View>
  )
}

interface WeekCardProps {
  readonly items: ReadonlyArray<WorkbenchItem>
  /** True once every computer has sent its dates. */
  readonly isAllKnown: boolean
  readonly today: string
}

/** The week that begins today, and one of its days. */
export function WeekCard({ isAllKnown, items, today }: WeekCardProps) {
  const { borderHairline } = useStewardPalette()
  const [selectedKey, setSelectedKey] = useState(today)
  const days = weekAhead(items, today)
  // A day that is past gives way to the new today.
  const selected = days.find(({ key }) => key === selectedKey) ?? days[0]!
  const more = selected.items.length - FIRST_ITEMS
  return (
    <PageCard icon="calendar" title="本周日程与待办" right="红庭 · 蓝限 · 灰办">
      <View className="-mx-1.5 flex-row gap-0.5 pt-2.5 pb-2.5">
        {days.map((day) => (
          <DayPill
            key={day.key}
            day={day}
            isSelected={day === selected}
            onPress={() => {
              tick()
              setSelectedKey(day.key)
            }}
          />
        ))}
      </View>
      <View className="pt-1.5" style={{ borderTopWidth: 1, borderColor: borderHairline }}>
        {selected.items.slice(0, FIRST_ITEMS).map((item) => (
          <DayItem key={item.id} item={item} />
        ))}
        {more > 0 && (
          <StewardText size={12.5} color="fgMuted" tabular style={{ paddingVertical: 6 }}>
            另有 {more} 项
          </StewardText>
        )}
        {selected.items.length === 0 && (
          <View className="min-h-9 justify-center">
            <StewardText size={13.5} color="fgMuted">
              {isAllKnown
                ? `${selected.isToday ? "今天" : selected.monthDay}暂无排定日程或待办`
                : NOT_EVERYTHING_KNOWN}
            </StewardText>
          </View>
        )}
      </View>
    </PageCard>
  )
}
