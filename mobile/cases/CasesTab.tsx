import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { type NavigationProp, useNavigation } from "@react-navigation/native"
import { useEffect, useState, useSyncExternalStore } from "react"
import { useWindowDimensions, View } from "react-native"
import { useCaseTitleNow } from "../connection/environmentProjects"
import { useIsCaseGone } from "../connection/goneCases"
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
import { SearchRow } from "../theme/views/SearchRow"
import { beginInCase } from "./data/casePlace"
import { CasePane, GoneCasePane, NoCasePane } from "./detail/CasePane"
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

/**
 * The case in the address, or the first one if there is none yet. A case in the address stays there when it is deleted:
 * another client's case in its place would get what the lawyer begins next.
 */
const useCaseBeside = (isSeen: boolean) => {
  const navigation = useNavigation<NavigationProp<ReactNavigation.RootParamList, "MainTabs">>()
  const entries = useAtomValue(caseEntriesAtom)
  const inAddress = useCaseInAddress()
  const caseTab = useRouteText("MainTabs")("caseTab")
  const last = useSyncExternalStore(subscribeSelectedCase, getSelectedCase)
  const shown = inAddress ?? resolveEffectiveSelectedCase(last, entries)
  useEffect(() => {
    if (!isSeen || shown === null) return
    // If the window changes between one pane and two, the new layout shows the same case.
    setSelectedCase(shown)
    if (inAddress === null) navigation.setParams(inAddressOf(shown))
  }, [inAddress, isSeen, navigation, shown])
  return {
    beside: shown && {
      environmentId: EnvironmentId.make(shown.environmentId),
      projectId: ProjectId.make(shown.projectId)
    },
    tabInAddress: {
      tab: caseTab,
      write: (tab: CaseDetailTab) => navigation.setParams({ caseTab: tab })
    },
    choose: (chosen: CaseRef) => {
      if (sameCaseRef(chosen, inAddress)) return
      // A chosen case opens at its beginning, whatever tab of the last case was open.
      navigation.navigate("MainTabs", { ...inAddressOf(chosen), caseTab: undefined }, { merge: true })
    }
  }
}

function CasesWithOneBeside({ isSeen, ...list }: Shared & { readonly isSeen: boolean }) {
  const { beside, choose, tabInAddress } = useCaseBeside(isSeen)
  const isGone = useIsCaseGone(beside)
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
    ) : isGone ? (
      <GoneCasePane caseRef={beside} />
    ) : (
      <CasePane key={caseEntryKey(beside)} caseRef={beside} isSeen={isSeen} inAddress={tabInAddress} />
    )
  return (
    <BesidePageContext value={pane}>
      <TwoPaneSingle
        header={{
          title: "案件",
          showAvatar: true,
          hasTools: true,
          chosenCase: beside && isChosen && !isGone ? { ...beside, projectTitle } : undefined
        }}
      >
        <CaseListContent
          {...list}
          selectedKey={beside ? caseEntryKey(beside) : undefined}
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
