import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsFocused } from "@react-navigation/native"
import { NewsGuard } from "../../theme/presses/NewsGuard"
import { useNow, useToday } from "../../theme/time/useNow"
import { useWorkbenchData } from "../../workbench/data/useWorkbenchData"
import { whyNotAllDatesAtom, workbenchItemsAtom } from "../../workbench/data/workbenchAtom"
import { OlderComputers } from "../../workbench/views/OlderComputers"
import { useSaid } from "../data/stewardCells"
import { StewardPage, type StewardPageProps } from "../pages/StewardPage"
import { Notices } from "./Notices"
import { RevenueCard } from "./RevenueCard"
import { ScheduleCard } from "./ScheduleCard"
import { WaitingCard } from "./WaitingCard"
import { WeekCard } from "./WeekCard"
import { WorkCard } from "./WorkCard"

/** The lawyer's day at a glance. */
export function StewardTodayTab({ desk }: StewardPageProps) {
  const isSeen = useIsFocused()
  const now = useNow(isSeen)
  const today = useToday(isSeen)
  const workbench = useWorkbenchData(isSeen)
  const items = useAtomValue(workbenchItemsAtom(today))
  const isAllKnown = useAtomValue(whyNotAllDatesAtom) === null
  const waiting = useSaid(desk.environmentId, "waiting") ?? []
  const notices = useSaid(desk.environmentId, "infoCards") ?? []
  const date = new Date(now)
  return (
    <StewardPage desk={desk} onRefresh={workbench.refresh}>
      {/* The card of the next events above the others gets shorter as these begin, perhaps while she is away. */}
      <NewsGuard news={[now, ...[...items, ...waiting, ...notices].map(({ id }) => id)].join()} />
      <ScheduleCard
        items={items}
        isAllKnown={isAllKnown}
        today={today}
        nowMinutes={date.getHours() * 60 + date.getMinutes()}
      />
      <OlderComputers />
      <WaitingCard desk={desk} now={now} />
      <Notices desk={desk} now={now} />
      <WorkCard desk={desk} now={now} />
      <WeekCard items={items} isAllKnown={isAllKnown} today={today} />
      <RevenueCard isSeen={isSeen} />
    </StewardPage>
  )
}
