import { View } from "react-native"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_TYPOGRAPHY } from "../../theme/steward/tokens"
import { NOT_EVERYTHING_KNOWN } from "../../workbench/rules/headings"
import { itemsOfDay, startLabel, type WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { StewardText } from "../look/StewardText"
import { Dot, PageCard, PageNote, PageRow } from "../pages/PageCard"
import { joined } from "../rules/payload"
import { comingEvents, type PresentTime } from "./comingEvents"
import { EventName } from "./EventName"

const CLOCK_SIZE = 34

function Next({ item }: { readonly item: WorkbenchItem }) {
  const { caseName, title } = item
  return (
    <View className="flex-row flex-wrap items-center gap-x-4 gap-y-1 pt-2 pb-2">
      <StewardText
        size={CLOCK_SIZE}
        weight="semibold"
        tabular
        style={{ letterSpacing: CLOCK_SIZE * VESKORA_TYPOGRAPHY.tracking.metric }}
      >
        {startLabel(item)}
      </StewardText>
      <View className="min-w-[150px] flex-1 gap-0.5">
        <StewardText size={16} weight="semibold" numberOfLines={2}>
          {title}
        </StewardText>
        {caseName !== null && (
          <StewardText size={13} color="fgSecondary" numberOfLines={2}>
            {caseName}
          </StewardText>
        )}
      </View>
    </View>
  )
}

interface ScheduleCardProps extends PresentTime {
  readonly items: ReadonlyArray<WorkbenchItem>
  /** True once every computer has sent its dates. */
  readonly isAllKnown: boolean
}

/** The lawyer's next appointments. */
export function ScheduleCard({ isAllKnown, items, nowMinutes, today }: ScheduleCardProps) {
  const palette = useStewardPalette()
  const [next, then] = comingEvents(items, { nowMinutes, today })
  const isToday = ({ date }: WorkbenchItem) => date === today
  if (next === undefined) {
    const hadAny = itemsOfDay(items, today).some(({ kind }) => kind === "event")
    const none = hadAny ? "今天没有别的日程了。" : "今天没有排定开庭或截止日程。"
    return (
      <PageCard variant="card" icon="calendar" title="今日日程">
        <PageNote>{isAllKnown ? none : `${NOT_EVERYTHING_KNOWN}。`}</PageNote>
      </PageCard>
    )
  }
  return (
    <PageCard
      variant="card"
      mark={<Dot color={palette.signal} />}
      title={joined(["下一件", next.location])}
      right={next.countdown ?? (isToday(next) ? "今天" : next.dateLabel)}
    >
      <Next item={next} />
      {then && (
        <PageRow>
          <StewardText size={13} weight="medium" color="fgSecondary" tabular style={{ flexShrink: 0 }}>
            {joined([isToday(then) ? null : then.dateLabel, startLabel(then)], " ")}
          </StewardText>
          <EventName item={then} />
        </PageRow>
      )}
    </PageCard>
  )
}
