import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { AddFirstComputer } from "../../connection/computers/AddFirstComputer"
import { TabPage } from "../../frame/TabPage"
import { useShellLayout } from "../../frame/useShellLayout"
import { maps } from "../../platform/exchange/maps"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { useWhileSeen } from "../../theme/navigation/useWhileSeen"
import { NewsGuard } from "../../theme/presses/NewsGuard"
import { useNow } from "../../theme/time/useNow"
import { ListNote } from "../../theme/views/ListNote"
import { useWorkbenchData, type WorkbenchData } from "../data/useWorkbenchData"
import { useWorkbenchToggle } from "../data/useWorkbenchToggle"
import { hasOldComputerAtom, whyNotAllDatesAtom, workbenchItemsAtom } from "../data/workbenchAtom"
import { useWorkbenchDay } from "../drawnFirst/useWorkbenchDay"
import { paneTitleOf, WorkbenchPage } from "../drawnFirst/WorkbenchPage"
import { DATES_AFTER_UPDATE, NOT_EVERYTHING_KNOWN } from "../rules/headings"
import { OlderComputers } from "../views/OlderComputers"
import { ReportLines } from "../views/ReportLines"
import { SwipedTodoRows } from "../views/SwipedTodoRows"
import { useOpenCase } from "../views/useOpenCase"

const useAbsence = ({ isConnecting, isLoading, reports, sources }: WorkbenchData): string | null => {
  const hasOldComputer = useAtomValue(hasOldComputerAtom)
  if (sources.some(({ snapshot }) => snapshot !== null)) return null
  if (reports.some(({ state }) => state === "refused")) return NOT_EVERYTHING_KNOWN
  if (isLoading || isConnecting) return "正在载入日程…"
  return hasOldComputer ? DATES_AFTER_UPDATE : "连上电脑后，案卷排期会自动同步到这里"
}

export default function WorkbenchTab() {
  const navigation = useNavigation()
  const isSeen = useIsSeen()
  const isWide = useShellLayout().panes === "two"
  const data = useWorkbenchData(isSeen)
  const { refresh, reports } = data
  const now = useNow(isSeen)
  const day = useWorkbenchDay(now)
  const items = useWhileSeen(workbenchItemsAtom(day.today))
  const toggle = useWorkbenchToggle()
  const openCase = useOpenCase()
  const absence = useAbsence(data)
  return (
    <TabPage
      title="工作台"
      paneTitle={paneTitleOf(day.selectedDate, day.today)}
      isWide={isWide}
      refresh={refresh}
    >
      {/* Once the next hearing begins, its card above the to-dos goes. She may come back only after that. */}
      <NewsGuard news={[day.nowMinutes, ...items.map(({ id }) => id)].join()} />
      <WorkbenchPage
        items={items}
        day={day}
        isWide={isWide}
        absence={
          absence === null ? null : (
            <View>
              <ListNote text={absence} />
              <AddFirstComputer />
            </View>
          )
        }
        isAllKnown={useAtomValue(whyNotAllDatesAtom) === null}
        age={<ReportLines reports={reports} now={now} />}
        toggle={toggle}
        onOpenCase={openCase}
        onOpenAll={() => navigation.navigate("WorkbenchTasks")}
        onShowPlace={(place) => void maps.show(place).catch(() => undefined)}
        Rows={SwipedTodoRows}
      />
      <OlderComputers />
    </TabPage>
  )
}
