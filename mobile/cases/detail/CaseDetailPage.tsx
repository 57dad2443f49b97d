import { useAtomValue } from "@effect/atom-react/Hooks"
import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { useState } from "react"
import { useWindowDimensions, View } from "react-native"
import { AsOfNote } from "../../case-files/AsOfNote"
import type { Reachability } from "../../connection/computers/reachability"
import { useAbsence } from "../../connection/computers/tabEnvironments"
import { environmentSnapshotAtom } from "../../connection/environmentShells"
import { useLastContact } from "../../connection/lastContact"
import { ComputerLine } from "../../docket/ComputerLine"
import { CaseCaptureAccessory } from "../../frame/capture/CaptureSlots"
import { useTabBarContentInset } from "../../frame/useShellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { NewsGuard } from "../../theme/presses/NewsGuard"
import { AppText } from "../../theme/text/AppText"
import { useToday } from "../../theme/time/useNow"
import { TOP_BAR, topBarSolidHeight } from "../../theme/topBar"
import { SegmentedChoice } from "../../theme/views/SegmentedChoice"
import { useWaitingTasksOfCase } from "../../thread-list/tasks/pendingTaskCells"
import { caseOffsetAtom, casePlaceAtom, moveInCase } from "../data/casePlace"
import { type Case, useCaseHeading } from "../data/useCase"
import { type CaseDetail, useCaseMaterials } from "../data/useCaseDetail"
import { useSavedPapers } from "../data/useSavedPapers"
import type { CaseDetailTab } from "../rules/caseTabs"
import { ScrollingPage, type ScrollingPageFrame } from "../ScrollingPage"
import { CaseDetailTopBarV10 } from "./chrome/CaseDetailTopBarV10"
import { CaseHeaderV10, useNameSize } from "./chrome/CaseHeaderV10"
import { CaseStewardButton } from "./chrome/CaseStewardButton"
import { CaseMaterialsV10 } from "./materials/CaseMaterialsV10"
import { NothingYet } from "./NothingYet"
import { CaseOverviewV10 } from "./overview/CaseOverviewV10"
import { CaseChatsV10 } from "./threads/CaseChatsV10"
import { useCaseActions } from "./useCaseActions"

/** A narrower page has smaller names and figures. */
const ROOMY_WIDTH = 395

/** How far a page is scrolled when the title on it has left the screen. */
const TITLE_GONE_AFTER = 48

/** Which bars a page is scrolled under. Each tab has a page of its own, which begins at the top. */
const useMoved = (tab: CaseDetailTab) => {
  const [moved, setMoved] = useState({ tab, isScrolled: false, isTitleGone: false })
  const now = moved.tab === tab ? moved : { tab, isScrolled: false, isTitleGone: false }
  const onScroll = (offset: number) => {
    const next = { tab, isScrolled: offset > TOP_BAR.scrollThreshold, isTitleGone: offset > TITLE_GONE_AFTER }
    if (next.isScrolled !== now.isScrolled || next.isTitleGone !== now.isTitleGone) setMoved(next)
  }
  return { ...now, onScroll }
}

export interface CaseLayoutProps {
  readonly of: Case
  /** Whether the case's computer can be reached. */
  readonly reachability: Reachability
  readonly isSeen: boolean
  /** True if the case stands beside the list, under a header of the pane. */
  readonly embedded: boolean
}

/** A case whose computer keeps an overview of it. */
export function CaseDetailPage({
  embedded,
  isSeen,
  of,
  overview,
  reachability
}: CaseLayoutProps & { readonly overview: CaseDetail<VeskoraCaseOverview> }) {
  const online = reachability === "here"
  const { computerLabel, conversations, ref, title } = of
  /** True once the computer has listed its conversations, now or earlier. */
  const isListed = useAtomValue(environmentSnapshotAtom(ref.environmentId), (snapshot) => snapshot !== null)
  const place = useAtomValue(casePlaceAtom(ref))
  const tab = place.tab === "schedule" ? "overview" : place.tab
  const materials = useCaseMaterials(ref, isSeen && tab === "files")
  const waitingTasks = useWaitingTasksOfCase(ref)
  const saved = useSavedPapers(of, materials.data, isSeen && tab === "files")
  const actions = useCaseActions(of)
  const absence = useAbsence(ref.environmentId)
  /** Until when the phone has followed the case's conversations. */
  const lastContact = useLastContact(ref.environmentId)
  const { isScrolled, isTitleGone, onScroll } = useMoved(tab)
  const today = useToday(isSeen)
  const window = useWindowDimensions()
  const [width, setWidth] = useState(Math.min(window.width, TOP_BAR.maxPageWidth))
  const { top } = useSafeAreaInsets()
  const paddingBottom = useTabBarContentInset()
  const [searchVersion, setSearchVersion] = useState(0)
  const turnTo = (next: CaseDetailTab) => {
    moveInCase(ref, { tab: next })
    // The papers open without the keyboard, even if the lawyer has searched them before.
    setSearchVersion(0)
  }
  const heading = useCaseHeading(ref)

  const compact = width < ROOMY_WIDTH
  const nameSize = useNameSize(compact)
  const { data } = overview
  const listed = materials.data && materials.data.documents.length + materials.data.materials.length
  const tabs = (
    <SegmentedChoice
      className="mx-4 my-3"
      value={tab}
      onChange={turnTo}
      options={[
        { value: "overview", label: "概况" },
        { value: "files", label: "材料", count: data?.counts.materials ?? listed ?? undefined },
        {
          value: "threads",
          label: "会话",
          count: isListed ? conversations.length + waitingTasks.length : undefined
        }
      ]}
    />
  )
  const listedAt =
    reachability === "away" && lastContact !== null ? { savedAt: lastContact, why: null } : null
  const asOf = { overview: overview.asOf, files: materials.asOf, threads: listedAt }[tab]
  const isOnePage = tab === "overview" && data !== null
  const frame: ScrollingPageFrame = {
    offset: caseOffsetAtom(ref),
    header: (
      <>
        {/* Beside the list, the title above the page already says where the case is. */}
        {heading.place !== null && !embedded && (
          <View className="px-4 pb-2">
            <ComputerLine name={heading.place} />
          </View>
        )}
        {data === null ? (
          <AppText
            accessibilityRole="header"
            aria-level={1}
            className="px-4 font-orvel-bold"
            style={nameSize}
          >
            {heading.title}
          </AppText>
        ) : (
          <CaseHeaderV10
            overview={data}
            compact={compact}
            showCourtNumber={tab === "overview"}
            width={width}
          />
        )}
        {asOf !== null && (
          <View className="pt-2">
            <AsOfNote {...asOf} />
          </View>
        )}
        {!isOnePage && tabs}
      </>
    ),
    paddingTop: embedded ? 4 : topBarSolidHeight(top) + 6,
    paddingBottom,
    refresh: () => Promise.all([overview.refresh(), ...(tab === "files" ? [materials.refresh()] : [])]),
    onScroll
  }

  const pages = {
    overview: (
      <ScrollingPage
        frame={frame}
        top={
          data && (
            <CaseOverviewV10
              environmentId={ref.environmentId}
              overview={data}
              source={overview}
              online={online}
              compact={compact}
              today={today}
              tabs={tabs}
              onAsk={actions.ask}
              onOpenFiles={() => turnTo("files")}
            />
          )
        }
        rows={[]}
        keyOf={String}
        renderRow={() => <View />}
        nothing={data === null && <NothingYet what="案件概况" source={overview} online={online} />}
      />
    ),
    files: (
      <CaseMaterialsV10
        caseRef={ref}
        frame={frame}
        source={materials}
        isAway={reachability === "away"}
        computerLabel={computerLabel}
        absence={absence}
        saved={saved}
        focusVersion={searchVersion}
        onPressMaterial={actions.openMaterial}
      />
    ),
    threads: (
      <CaseChatsV10
        frame={frame}
        conversations={isListed ? conversations : null}
        isAway={reachability === "away"}
        waitingTasks={waitingTasks}
        statusFilter={place.statusFilter}
        onAsk={actions.ask}
        onClearStatusFilter={() => moveInCase(ref, { statusFilter: "all" })}
      />
    )
  }
  return (
    <View className="flex-1 bg-screen">
      {/* What stands above the to-dos may become longer or shorter, and moves them. */}
      <NewsGuard news={JSON.stringify([asOf, overview.fetchedAt])} />
      {!embedded && (
        <CaseDetailTopBarV10
          of={of}
          title={heading.title}
          computer={heading.place}
          isScrolled={isScrolled}
          showTitle={isTitleGone}
          onSearch={() => {
            moveInCase(ref, { tab: "files" })
            setSearchVersion((version) => version + 1)
          }}
        />
      )}
      <View
        key={tab}
        className="w-full flex-1 self-center"
        style={{ maxWidth: TOP_BAR.maxPageWidth }}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      >
        {pages[tab]}
      </View>
      {!embedded && (
        <>
          <CaseCaptureAccessory />
          <CaseStewardButton
            active={isSeen}
            environmentId={ref.environmentId}
            projectId={ref.projectId}
            projectTitle={title}
          />
        </>
      )}
    </View>
  )
}
