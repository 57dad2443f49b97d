import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { use, useEffect } from "react"
import { View } from "react-native"
import { environmentShellSummaryAtom } from "../../connection/environmentShells"
import { ShellRailContext, useMainTabChrome } from "../../frame/mainTabChrome"
import { TwoPaneHeader } from "../../frame/TwoPane"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { ListNote } from "../../theme/views/ListNote"
import { useCase, useCaseTitle } from "../data/useCase"
import type { TabInAddress } from "../data/useTabInAddress"
import { CaseDetailView } from "./CaseDetailView"
import { CaseMoreMenu } from "./chrome/CaseMoreMenu"
import { CaseStatusMenu } from "./chrome/CaseStatusMenu"
import { NoSuchCase } from "./NoSuchCase"

/** A case beside the list that it was chosen from. */
export function CasePane({
  caseRef,
  inAddress,
  isSeen
}: {
  readonly caseRef: ScopedProjectRef
  readonly isSeen: boolean
  readonly inAddress: TabInAddress
}) {
  const { conversations } = useCase(caseRef)
  const hasRail = use(ShellRailContext) !== null
  const { setCaseMoreMenu } = useMainTabChrome()
  useEffect(() => {
    if (hasRail) return undefined
    setCaseMoreMenu(CaseMoreMenu)
    return () => setCaseMoreMenu(null)
  }, [hasRail, setCaseMoreMenu])
  return (
    <View className="flex-1 bg-screen">
      <TwoPaneHeader
        title={useCaseTitle(caseRef)}
        actions={
          // Without a rail, the strip beside the tabs has this menu.
          hasRail && (
            <CaseStatusMenu conversations={conversations} caseRef={caseRef}>
              <View
                accessibilityLabel="更多"
                className="h-9 w-9 items-center justify-center rounded-full bg-subtle"
              >
                <SymbolView name="ellipsis" size={18} tintColorClassName="accent-foreground" />
              </View>
            </CaseStatusMenu>
          )
        }
      />
      <CaseDetailView caseRef={caseRef} isSeen={isSeen} inAddress={inAddress} embedded />
    </View>
  )
}

/** Stands beside the list in place of a case that was deleted, until the lawyer chooses another. */
export function GoneCasePane({ caseRef }: { readonly caseRef: ScopedProjectRef }) {
  return (
    <View className="flex-1 bg-screen">
      <TwoPaneHeader title={useCaseTitle(caseRef)} />
      <NoSuchCase />
    </View>
  )
}

export function NoCasePane() {
  const isListed = useAtomValue(environmentShellSummaryAtom).isWhole
  return (
    <View className="flex-1 bg-screen">
      <TwoPaneHeader title="案件" />
      {isListed && (
        <AfterAMoment>
          <ListNote text="还没有案件" />
        </AfterAMoment>
      )}
    </View>
  )
}
