import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { type ReactNode, useMemo } from "react"
import { View } from "react-native"
import { decisionsAtom } from "../../../mailbox/decisions"
import { workbenchOf } from "../../../mailbox/records/workbenchAnswers"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { DecidingView } from "../../../theme/presses/DecidingView"
import { NewsGuard } from "../../../theme/presses/NewsGuard"
import { AppText } from "../../../theme/text/AppText"
import { LeftOutNote } from "../../../theme/views/LeftOutNote"
import { workbenchItemsAtom } from "../../../workbench/data/workbenchAtom"
import type { WorkbenchItem } from "../../../workbench/rules/workbenchItems"
import type { CaseDetail } from "../../data/useCaseDetail"
import { isLackedBy, presentTimeline } from "../../rules/caseActions"
import { buildCaseStatCells } from "../../rules/caseStats"
import { buildTimelineNodes, caseAgeDays } from "../../rules/caseTimeline"
import { withPresentDates } from "../../rules/presentDates"
import { CaseActionRows } from "./CaseActionRows"
import { CaseQuickActions } from "./CaseQuickActions"
import { CaseStats } from "./CaseStats"
import { CaseSuggestions } from "./CaseSuggestions"
import { CaseTimeline } from "./CaseTimeline"
import { CourtContacts } from "./CourtContacts"

interface CaseOverviewProps {
  readonly environmentId: EnvironmentId
  readonly overview: VeskoraCaseOverview
  readonly source: CaseDetail<VeskoraCaseOverview>
  readonly online: boolean
  readonly compact: boolean
  readonly today: string
  /** The row of tabs, of which this page is one. */
  readonly tabs: ReactNode
  readonly onAsk: () => void
  readonly onOpenFiles: () => void
}

function Summary({ text }: { readonly text: string }) {
  if (text === "") return null
  return (
    <View className="mt-4 gap-1.5">
      <AppText className="text-base leading-relaxed">{text}</AppText>
      <View className="flex-row items-center gap-1.5">
        <SymbolView name="note.text" size={13} tintColorClassName="accent-icon-subtle" />
        <AppText className="text-xs text-foreground-muted">案件摘要</AppText>
      </View>
    </View>
  )
}

/** The case's dates and to-dos on the workbench. The list stays the same object while the workbench does not change. */
const useDatesOf = (environmentId: EnvironmentId, projectId: string, today: string) => {
  const items = useAtomValue(workbenchItemsAtom(today))
  return useMemo(
    () =>
      items.filter(({ target }) => target?.environmentId === environmentId && target.projectId === projectId),
    [items, environmentId, projectId]
  )
}

/** The overview. If the workbench is newer, its dates replace those of the overview. The computer's own clock dates both. */
const usePresentDates = (
  { environmentId, overview, today }: CaseOverviewProps,
  ofCase: ReadonlyArray<WorkbenchItem>
) => {
  const datesFrom = useAtomValue(workbenchOf(environmentId), ({ answer }) => answer?.generatedAt)
  const isOlder = Date.parse(overview.generatedAt) < Date.parse(datesFrom ?? "")
  return useMemo(
    () => (isOlder ? withPresentDates(overview, ofCase, today) : overview),
    [isOlder, ofCase, overview, today]
  )
}

const useAheadOf = (
  { environmentId, source: { askedAt, fetchedAt } }: CaseOverviewProps,
  ofCase: ReadonlyArray<WorkbenchItem>
) => {
  const decisions = useAtomValue(decisionsAtom(environmentId))
  return useMemo(
    () => decisions.filter((each) => isLackedBy({ askedAt, fetchedAt }, each, ofCase)),
    [askedAt, decisions, fetchedAt, ofCase]
  )
}

/** A case on one page. */
export function CaseOverviewV10(props: CaseOverviewProps) {
  const { compact, environmentId, onAsk, onOpenFiles, online, source, tabs, today } = props
  const ofCase = useDatesOf(environmentId, props.overview.projectId, today)
  const overview = usePresentDates(props, ofCase)
  const ahead = useAheadOf(props, ofCase)
  const dates = { ...overview, timeline: presentTimeline(overview, ahead, ofCase) }
  const figures = buildCaseStatCells(dates, today, ofCase)
  return (
    <View>
      <View className="px-4">
        {/* The figures go with the last date that is ahead, and the to-dos move up. */}
        <NewsGuard news={`${figures.length}`} />
        <CaseStats cells={figures} compact={compact} />
        <Summary text={overview.summary.trim()} />
        <CaseQuickActions environmentId={environmentId} overview={overview} onAsk={onAsk} />
      </View>
      {tabs}
      {/* A new to-do takes no press that was going to whatever was there before, such as the court's number. */}
      <DecidingView className="-mt-4 px-4">
        <CaseActionRows
          environmentId={environmentId}
          overview={overview}
          refresh={source.refresh}
          ahead={ahead}
          online={online}
          today={today}
          ofCase={ofCase}
          onOpenFiles={onOpenFiles}
        />
        <CaseTimeline
          nodes={buildTimelineNodes(dates, today, ofCase)}
          ageDays={caseAgeDays(overview.createdAt, today)}
        />
        <CaseSuggestions {...overview.suggestions} />
        <CourtContacts contacts={overview.courtContacts} />
        <LeftOutNote count={overview.leftOut} />
      </DecidingView>
    </View>
  )
}
