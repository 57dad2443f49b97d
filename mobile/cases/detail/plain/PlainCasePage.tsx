import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import type { ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { environmentSnapshotAtom } from "../../../connection/environmentShells"
import { caseEntryKey } from "../../../docket/caseListEntries"
import { PillButton } from "../../../frame/PillButton"
import { FloatingBar } from "../../../frame/TopBar"
import { useTabBarContentInset } from "../../../frame/useShellLayout"
import { useSafeAreaInsets } from "../../../platform/screen/safeArea"
import { GlassSurface } from "../../../theme/glass/GlassSurface"
import { useGoBack } from "../../../theme/navigation/useGoBack"
import { AppText } from "../../../theme/text/AppText"
import { useToday } from "../../../theme/time/useNow"
import { TOP_BAR, topBarSolidHeight } from "../../../theme/topBar"
import { ListNote } from "../../../theme/views/ListNote"
import { SegmentedChoice } from "../../../theme/views/SegmentedChoice"
import { usePullToRefresh } from "../../../theme/views/usePullToRefresh"
import { ConversationList } from "../../../thread-list/list/ConversationList"
import { useListOnScreen } from "../../../thread-list/list/useListOnScreen"
import { useWorkbenchData } from "../../../workbench/data/useWorkbenchData"
import { useWorkbenchToggle } from "../../../workbench/data/useWorkbenchToggle"
import { whyNoDatesAtom, workbenchItemsAtom } from "../../../workbench/data/workbenchAtom"
import { withKept } from "../../../workbench/rules/toDo"
import type { WorkbenchItem } from "../../../workbench/rules/workbenchItems"
import { casePlaceAtom, moveInCase } from "../../data/casePlace"
import type { Case } from "../../data/useCase"
import { itemsByCase, openItemsOfCase } from "../../rules/caseSchedule"
import type { CaseLayoutProps } from "../CaseDetailPage"
import { CaseStatusMenu } from "../chrome/CaseStatusMenu"
import { useCaseActions } from "../useCaseActions"
import { CaseDetailHero } from "./CaseDetailHero"
import { CaseFilesTabPanel } from "./CaseFilesTabPanel"
import { CaseOverviewHeaderSection } from "./CaseOverviewHeaderSection"
import { CaseScheduleTabPanel } from "./CaseScheduleTabPanel"
import { CaseThreadsFilterHeader } from "./CaseThreadsFilterHeader"

const ROUND = { borderRadius: 22 }

function Bar({ of: { conversations, ref }, onAsk }: { readonly of: Case; readonly onAsk: () => void }) {
  const goBack = useGoBack("cases")
  return (
    <FloatingBar>
      <GlassSurface style={ROUND}>
        <PillButton accessibilityLabel="返回案件列表" icon="chevron.left" onPress={goBack} />
      </GlassSurface>
      <AppText numberOfLines={1} className="min-w-0 flex-1 text-center font-orvel-bold text-base">
        案件详情
      </AppText>
      <GlassSurface className="flex-row" style={ROUND}>
        <PillButton accessibilityLabel="新对话" icon="plus" text="新对话" onPress={onAsk} />
        <CaseStatusMenu conversations={conversations} caseRef={ref}>
          <PillButton accessibilityLabel="更多" icon="ellipsis" />
        </CaseStatusMenu>
      </GlassSurface>
    </FloatingBar>
  )
}

/** A case whose computer keeps no overview of it: its dates, its folder and its conversations. */
export function PlainCasePage({ embedded, isSeen, of, reachability }: CaseLayoutProps) {
  const { conversations, project, ref } = of
  const { statusFilter, tab } = useAtomValue(casePlaceAtom(ref))
  const navigation = useNavigation()
  const { refresh } = useWorkbenchData(isSeen)
  const whyNoDates = useAtomValue(whyNoDatesAtom(ref.environmentId))
  /** True once the computer has told of its conversations, now or before. */
  const isListed = useAtomValue(environmentSnapshotAtom(ref.environmentId), (snapshot) => snapshot !== null)
  const toggle = useWorkbenchToggle()
  const actions = useCaseActions(of)
  const rows = useListOnScreen()
  const refreshControl = usePullToRefresh(refresh)
  const today = useToday(isSeen)
  const all = useAtomValue(workbenchItemsAtom(today))
  const { top } = useSafeAreaInsets()
  const bottomInset = useTabBarContentInset()

  const ofCase = itemsByCase(all).get(caseEntryKey(ref)) ?? []
  const open = openItemsOfCase(ofCase, today)
  const counts = {
    schedule: whyNoDates === null ? open.length : undefined,
    conversations: isListed ? conversations.length : undefined
  }
  // What was just ticked stays for a moment, to be taken back.
  const items = withKept(ofCase, toggle.kept).filter(
    (item) => open.includes(item) || toggle.kept.has(item.id)
  )
  const openSchedule = () => moveInCase(ref, { tab: "schedule" })
  const openItem = ({ kind }: WorkbenchItem) => {
    if (tab === "overview") openSchedule()
    else if (kind === "task") navigation.navigate("WorkbenchTasks", ref)
  }
  const schedule = { items, today, toggle, whyNoDates, onOpen: openItem }

  const header = (
    <>
      <CaseDetailHero of={of} online={reachability === "here"} counts={counts} onAsk={actions.ask} />
      <SegmentedChoice
        className="mx-4 my-3"
        isUneven
        value={tab}
        onChange={(chosen) => moveInCase(ref, { tab: chosen })}
        options={[
          { value: "overview", label: "概览" },
          { value: "schedule", label: "排期与待办", count: counts.schedule },
          { value: "files", label: "案卷材料" },
          { value: "threads", label: "对话", count: counts.conversations }
        ]}
      />
    </>
  )
  const scrolling = (panel: ReactNode) => (
    <ScrollView
      refreshControl={refreshControl}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={{ paddingBottom: bottomInset }}
    >
      {header}
      {panel}
    </ScrollView>
  )
  const chats = (above: ReactNode) => (
    <ConversationList
      {...rows}
      threads={conversations}
      projects={project === null ? [] : [project]}
      projectFilter={ref}
      searchQuery=""
      statusFilter={statusFilter}
      header={
        <>
          {header}
          {above}
        </>
      }
      emptyState={<ListNote text={isListed ? "这个案件还没有会话" : "连上电脑后显示会话"} />}
      bottomInset={bottomInset}
      refresh={refresh}
    />
  )
  const pages = {
    overview: chats(
      <CaseOverviewHeaderSection
        {...schedule}
        conversationCount={counts.conversations}
        onAsk={actions.ask}
        onOpenSchedule={openSchedule}
        onOpenFiles={() => moveInCase(ref, { tab: "files" })}
      />
    ),
    schedule: scrolling(<CaseScheduleTabPanel {...schedule} caseRef={ref} />),
    files: scrolling(
      <CaseFilesTabPanel of={of} reachability={reachability} isSeen={isSeen} actions={actions} />
    ),
    threads: chats(
      <CaseThreadsFilterHeader
        statusFilter={statusFilter}
        onAsk={embedded ? actions.ask : undefined}
        onStatusFilterChange={(chosen) => moveInCase(ref, { statusFilter: chosen })}
      />
    )
  }
  return (
    <View className="flex-1 bg-screen" style={{ paddingTop: embedded ? 0 : topBarSolidHeight(top) + 6 }}>
      {!embedded && <Bar of={of} onAsk={actions.ask} />}
      <View className="w-full flex-1 self-center" style={{ maxWidth: TOP_BAR.maxPageWidth }}>
        {pages[tab]}
      </View>
    </View>
  )
}
