import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { type NavigationProp, useNavigation } from "@react-navigation/native"
import { useEffect, useState, useSyncExternalStore } from "react"
import { useWindowDimensions, View } from "react-native"
import { useCaseTitleNow } from "../connection/environmentProjects"
import { caseEntriesAtom } from "../docket/caseEntriesAtom"
import { caseEntryKey } from "../docket/caseListEntries"
import type { DecoratedCaseEntry } from "../docket/decorateCaseEntries"
import { useMainTabChrome } from "../frame/mainTabChrome"
import { MainTabTopBar } from "../frame/MainTabTopBar"
import {
  type CaseRef,
  getChosenCase,
  getSelectedCase,
  resolveEffectiveSelectedCase,
  sameCaseRef,
  setChosenCase,
  setSelectedCase,
  subscribeSelectedCase
} from "../frame/navigation/selectedCase"
import { useTopBarScrolled } from "../frame/TabPage"
import { BesidePageContext, TwoPaneSingle } from "../frame/TwoPane"
import { useShellLayout, useTabBarContentInset } from "../frame/useShellLayout"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useIsSeen } from "../theme/navigation/useIsSeen"
import { useRouteText } from "../theme/navigation/useRouteText"
import { TOP_BAR, topBarSolidHeight } from "../theme/topBar"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { SearchRow } from "../theme/views/SearchRow"
import { beginInCase } from "./data/casePlace"
import { CasePane, NoCasePane } from "./detail/CasePane"
import { CaseListContent, type CaseListContentProps } from "./list/CaseListContent"
import { CasesSubrowLine } from "./list/CasesSubrowLine"
import { RecentCases } from "./list/RecentCases"
import { useCaseList } from "./list/useCaseList"
import { useCaseSearch } from "./list/useCaseSearch"
import type { CaseDetailTab } from "./rules/caseTabs"
import { shouldShowRecentCases } from "./rules/recentCases"

type Shared = Pick<CaseListContentProps, "header" | "list" | "paddingBottom" | "search">

function CasesAlone({ onSelect, ...list }: Shared & Pick<CaseListContentProps, "onSelect">) {
  const { left, right, top } = useSafeAreaInsets()
  const { isScrolled, report } = useTopBarScrolled()
  return (
    <View className="flex-1 bg-screen">
      <MainTabTopBar title="案件" isScrolled={isScrolled} />
      <View
        className="w-full flex-1 self-center"
        style={{ maxWidth: TOP_BAR.maxPageWidth + left + right, paddingLeft: left, paddingRight: right }}
      >
        <CaseListContent
          {...list}
          paddingTop={topBarSolidHeight(top)}
          onSelect={onSelect}
          onScroll={report}
        />
      </View>
    </View>
  )
}

/** The chosen case stands in the address, so that it is beside the list again after a reload, and on the way back. */
const useCaseInAddress = (): CaseRef | null => {
  const given = useRouteText("MainTabs")
  const [environmentId, projectId] = [given("caseEnvironmentId"), given("projectId")]
  return environmentId === null || projectId === null ? null : { environmentId, projectId }
}

const inAddressOf = ({ environmentId, projectId }: CaseRef) => ({
  caseEnvironmentId: environmentId,
  projectId
})

/** The chosen case, or the first one. What is shown is remembered: the other layout goes on with it. */
const useCaseBeside = (isSeen: boolean) => {
  const navigation = useNavigation<NavigationProp<ReactNavigation.RootParamList, "MainTabs">>()
  const entries = useAtomValue(caseEntriesAtom)
  const inAddress = useCaseInAddress()
  const caseTab = useRouteText("MainTabs")("caseTab")
  const last = useSyncExternalStore(subscribeSelectedCase, getSelectedCase)
  const shown = resolveEffectiveSelectedCase(inAddress ?? last, entries)
  // The case in the address may still be missing: computers load their cases one after the other. One that was shown
  // before has gone.
  const isAwaited = inAddress !== null && !sameCaseRef(shown, inAddress) && !sameCaseRef(last, inAddress)
  useEffect(() => {
    if (!isSeen || shown === null || isAwaited) return
    setSelectedCase(shown)
    if (!sameCaseRef(shown, inAddress)) navigation.setParams(inAddressOf(shown))
  }, [inAddress, isAwaited, isSeen, navigation, shown])
  return {
    beside: shown,
    isAwaited,
    tabInAddress: {
      tab: isAwaited ? null : caseTab,
      write: (tab: CaseDetailTab) => {
        if (!isAwaited) navigation.setParams({ caseTab: tab })
      }
    },
    choose: (chosen: CaseRef) => {
      if (sameCaseRef(chosen, inAddress)) return
      // It opens at its beginning, whatever was open of the last one.
      navigation.navigate("MainTabs", { ...inAddressOf(chosen), caseTab: undefined }, { merge: true })
    }
  }
}

function CasesWithOneBeside({ isSeen, ...list }: Shared & { readonly isSeen: boolean }) {
  const { beside, choose, isAwaited, tabInAddress } = useCaseBeside(isSeen)
  const isChosen = sameCaseRef(useSyncExternalStore(subscribeSelectedCase, getChosenCase), beside)
  const projectTitle = useCaseTitleNow(beside && { ...beside, title: "" }) || null
  const select = (entry: DecoratedCaseEntry) => {
    setChosenCase(entry)
    if (!sameCaseRef(beside, entry)) beginInCase(entry)
    choose(entry)
  }
  const pane =
    beside === null ? (
      <NoCasePane />
    ) : (
      <CasePane
        key={caseEntryKey(beside)}
        caseRef={{
          environmentId: EnvironmentId.make(beside.environmentId),
          projectId: ProjectId.make(beside.projectId)
        }}
        isSeen={isSeen}
        inAddress={tabInAddress}
      />
    )
  return (
    // Until the case in the address is there, the first one stands in for it, but only if that takes more than a
    // moment.
    <BesidePageContext value={isAwaited ? <AfterAMoment key={pane.key}>{pane}</AfterAMoment> : pane}>
      <TwoPaneSingle
        header={{
          title: "案件",
          showAvatar: true,
          hasTools: true,
          chosenCase: beside && isChosen ? { ...beside, projectTitle } : undefined
        }}
      >
        <CaseListContent
          {...list}
          selectedKey={beside && !isAwaited ? caseEntryKey(beside) : undefined}
          onSelect={select}
        />
      </TwoPaneSingle>
    </BesidePageContext>
  )
}

/** All cases, and beside them the chosen one where there is room. */
export default function CasesTab() {
  const navigation = useNavigation()
  const isSeen = useIsSeen()
  const { mode, panes } = useShellLayout()
  const { width } = useWindowDimensions()
  const { left, right } = useSafeAreaInsets()
  const paddingBottom = useTabBarContentInset()
  const { searchVersion } = useMainTabChrome()
  const search = useCaseSearch()
  const list = useCaseList(search, isSeen)
  const [cancelledVersion, setCancelledVersion] = useState(0)

  const open = (entry: DecoratedCaseEntry) => {
    const { environmentId, projectId } = entry
    setChosenCase(entry)
    beginInCase(entry)
    navigation.navigate("CaseThreads", { environmentId, projectId })
  }
  const isSearching = searchVersion > cancelledVersion || search.query !== ""
  const showsRecent =
    panes === "single" &&
    !isSearching &&
    shouldShowRecentCases({
      caseCount: list.entries.length,
      contentWidth: width - left - right,
      sideStrip: mode === "side-strip"
    })
  const shared = {
    list,
    search,
    paddingBottom,
    header: (
      <>
        <CasesSubrowLine {...list.subrow} />
        {isSearching && (
          <SearchRow
            label="搜索案件、当事人、排期事项"
            value={search.query}
            onChange={search.setQuery}
            focusVersion={searchVersion}
            onCancel={() => {
              search.setQuery("")
              setCancelledVersion(searchVersion)
            }}
          />
        )}
        {showsRecent && <RecentCases {...list} onSelect={open} />}
      </>
    )
  }
  return panes === "two" ? (
    <CasesWithOneBeside {...shared} isSeen={isSeen} />
  ) : (
    <CasesAlone {...shared} onSelect={open} />
  )
}
