import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { useWhileSeen } from "../../theme/navigation/useWhileSeen"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { TabPage } from "../../frame/TabPage"
import { useShellLayout } from "../../frame/useShellLayout"
import { maps } from "../../platform/exchange/maps"
import { AddFirstComputer } from "../../pairing/AddFirstComputer"
import { ListNote } from "../../theme/views/ListNote"
import { AppText } from "../../theme/text/AppText"
import { useNow } from "../../theme/time/useNow"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { useWorkbenchData, type WorkbenchData } from "../data/useWorkbenchData"
import { hasOldComputerAtom, workbenchItemsAtom } from "../data/workbenchAtom"
import { useWorkbenchToggle } from "../data/useWorkbenchToggle"
import { awayText, latestSyncTimestamp, withAge } from "../rules/lastSynced"
import { SwipedTodoRows } from "../views/SwipedTodoRows"
import { useOpenCase } from "../views/useOpenCase"
import { useWorkbenchDay } from "../views/useWorkbenchDay"
import { paneTitleOf, WorkbenchPage } from "../views/WorkbenchPage"

const useAbsence = ({ isConnecting, isLoading, sources }: WorkbenchData): string | null => {
  const hasOldComputer = useAtomValue(hasOldComputerAtom)
  if (sources.some(({ snapshot }) => snapshot !== null)) return null
  if (isLoading || isConnecting) return "正在载入日程…"
  return hasOldComputer
    ? "把电脑上的梧岚更新到最新版，案卷排期就会同步到这里"
    : "连上电脑后，案卷排期会自动同步到这里"
}

const useAge = ({ isConnecting, sources }: WorkbenchData, now: number): string | null => {
  const isPhoneOffline = useIsPhoneOffline()
  const known = sources.filter(({ snapshot }) => snapshot !== null)
  if (known.length === 0 || sources.some(({ online }) => online)) return null
  const lastSyncedAt = latestSyncTimestamp(known.map(({ fetchedAt }) => fetchedAt))
  if (isConnecting) return withAge("正在连接", lastSyncedAt, now)
  const names = known.map(({ label }) => label || "电脑")
  return awayText(names, isPhoneOffline, lastSyncedAt, now)
}

export default function WorkbenchTab() {
  const navigation = useNavigation()
  const isSeen = useIsSeen()
  const isWide = useShellLayout().panes === "two"
  const data = useWorkbenchData(isSeen)
  const { refresh } = data
  const now = useNow(isSeen)
  const day = useWorkbenchDay(now)
  const items = useWhileSeen(workbenchItemsAtom(day.today))
  const toggle = useWorkbenchToggle()
  const openCase = useOpenCase()
  const absence = useAbsence(data)
  const age = useAge(data, now)
  return (
    <TabPage
      title="工作台"
      paneTitle={paneTitleOf(day.selectedDate, day.today)}
      isWide={isWide}
      refresh={refresh}
    >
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
        age={
          age !== null && (
            <AfterAMoment>
              <AppText className="-mt-3 px-1 text-xs text-foreground-muted">{age}</AppText>
            </AfterAMoment>
          )
        }
        toggle={toggle}
        onOpenCase={openCase}
        onOpenAll={() => navigation.navigate("WorkbenchTasks")}
        onShowPlace={(place) => void maps.show(place).catch(() => undefined)}
        Rows={SwipedTodoRows}
      />
    </TabPage>
  )
}
