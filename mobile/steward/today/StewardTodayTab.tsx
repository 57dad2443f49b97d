import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsFocused } from "@react-navigation/native"
import { useNow, useToday } from "../../theme/time/useNow"
import { workbenchItemsAtom } from "../../workbench/data/workbenchAtom"
import { useWorkbenchData } from "../../workbench/data/useWorkbenchData"
import { StewardPage } from "../pages/StewardPage"
import type { StewardPageProps } from "../pages/stewardPageProps"
import { isEverythingKnown } from "../../workbench/rules/reports"
import { Notices } from "./Notices"
import { RevenueCard } from "./RevenueCard"
import { ScheduleCard } from "./ScheduleCard"
import { WaitingCard } from "./WaitingCard"
import { WeekCard } from "./WeekCard"
import { WorkCard } from "./WorkCard"

/** The lawyer's day at a glance. */
export function StewardTodayTab(props: StewardPageProps) {
  const { environmentLabel, onGoTasks, queuedIds, snapshot } = props
  const isSeen = useIsFocused()
  const now = useNow(isSeen)
  const today = useToday(isSeen)
  const workbench = useWorkbenchData(isSeen)
  const items = useAtomValue(workbenchItemsAtom(today))
  const isAllKnown = isEverythingKnown(workbench.reports)
  const date = new Date(now)
  const work = snapshot.doing.find(({ id }) => !queuedIds.includes(id))
  return (
    <StewardPage {...props} onRefresh={() => Promise.all([props.onRefresh(), workbench.refresh()])}>
      <ScheduleCard
        items={items}
        isAllKnown={isAllKnown}
        today={today}
        nowMinutes={date.getHours() * 60 + date.getMinutes()}
      />
      <WaitingCard
        cards={snapshot.waiting}
        now={now}
        steward={props.steward}
        policy={props.policy}
        onGoChat={props.onGoChat}
      />
      <Notices
        cards={snapshot.infoCards ?? []}
        now={now}
        steward={props.steward}
        policy={props.policy}
        onFocusProject={props.onFocusProject}
      />
      {work && <WorkCard card={work} environmentLabel={environmentLabel} onPress={onGoTasks} />}
      <WeekCard items={items} isAllKnown={isAllKnown} today={today} />
      <RevenueCard isSeen={isSeen} />
    </StewardPage>
  )
}
