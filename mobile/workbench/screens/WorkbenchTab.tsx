import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { TabPage } from "../../frame/TabPage"
import { useShellLayout } from "../../frame/useShellLayout"
import { maps } from "../../platform/exchange/maps"
import { AddFirstComputer } from "../../pairing/AddFirstComputer"
import { ListNote } from "../../theme/views/ListNote"
import { useNow } from "../../theme/time/useNow"
import { useWorkbenchData } from "../data/useWorkbenchData"
import { hasOldComputerAtom } from "../data/workbenchAtom"
import { useWorkbenchToggle } from "../data/useWorkbenchToggle"
import { awayText, latestSyncTimestamp } from "../rules/lastSynced"
import { collectWorkbenchItems, type WorkbenchSource } from "../rules/workbenchItems"
import { SwipedTodoRows } from "../views/SwipedTodoRows"
import { useOpenCase } from "../views/useOpenCase"
import { useWorkbenchDay } from "../views/useWorkbenchDay"
import { paneTitleOf, WorkbenchPage } from "../views/WorkbenchPage"

const useAbsence = (sources: ReadonlyArray<WorkbenchSource>, isLoading: boolean): string | null => {
  const hasOldComputer = useAtomValue(hasOldComputerAtom)
  if (sources.some(({ snapshot }) => snapshot !== null)) return null
  if (isLoading) return "正在载入日程…"
  return hasOldComputer
    ? "把电脑上的梧岚更新到最新版，案卷排期就会同步到这里"
    : "连上电脑后，案卷排期会自动同步到这里"
}

const useAge = (sources: ReadonlyArray<WorkbenchSource>, now: number): string | null => {
  const isPhoneOffline = useIsPhoneOffline()
  const known = sources.filter(({ snapshot }) => snapshot !== null)
  if (known.length === 0 || sources.some(({ online }) => online)) return null
  return awayText(
    known.map(({ label }) => label || "电脑"),
    isPhoneOffline,
    latestSyncTimestamp(known.map(({ fetchedAt }) => fetchedAt)),
    now
  )
}

export default function WorkbenchTab() {
  const navigation = useNavigation()
  const isSeen = useIsSeen()
  const isWide = useShellLayout().panes === "two"
  const { isLoading, refresh, sources } = useWorkbenchData(isSeen)
  const now = useNow(isSeen)
  const day = useWorkbenchDay(now)
  const toggle = useWorkbenchToggle()
  const openCase = useOpenCase()
  const absence = useAbsence(sources, isLoading)
  const age = useAge(sources, now)
  return (
    <TabPage
      title="工作台"
      paneTitle={paneTitleOf(day.selectedDate, day.today)}
      isWide={isWide}
      refresh={refresh}
    >
      <WorkbenchPage
        items={collectWorkbenchItems(sources, day.today)}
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
        age={age}
        toggle={toggle}
        onOpenCase={openCase}
        onOpenAll={() => navigation.navigate("WorkbenchTasks")}
        onShowPlace={(place) => void maps.show(place).catch(() => undefined)}
        Rows={SwipedTodoRows}
      />
    </TabPage>
  )
}
