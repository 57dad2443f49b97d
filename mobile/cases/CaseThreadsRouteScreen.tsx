import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { useIsFocused } from "@react-navigation/native"
import { useEffect, useLayoutEffect } from "react"
import { setSelectedCase } from "../frame/navigation/selectedCase"
import { useRouteText } from "../theme/navigation/useRouteText"
import { EmptyScreen } from "../theme/views/EmptyState"
import { moveInCase } from "./data/casePlace"
import { CaseDetailView } from "./detail/CaseDetailView"
import { parseCaseDetailTab } from "./rules/caseTabs"

/** One case. */
export default function CaseThreadsRouteScreen() {
  const given = useRouteText("CaseThreads")
  const isFocused = useIsFocused()
  const [environmentId, projectId, tab] = [given("environmentId"), given("projectId"), given("tab")]

  useEffect(() => {
    if (environmentId !== null && projectId !== null) setSelectedCase({ environmentId, projectId })
  }, [environmentId, projectId])
  useLayoutEffect(() => {
    if (environmentId !== null && projectId !== null && tab !== null) {
      moveInCase({ environmentId, projectId }, { tab: parseCaseDetailTab(tab) })
    }
  }, [environmentId, projectId, tab])

  if (environmentId === null || projectId === null) {
    return <EmptyScreen screenTitle="案件" title="没有找到这个案件" detail="请从案件列表打开。" />
  }
  return (
    <CaseDetailView
      key={`${environmentId}:${projectId}`}
      caseRef={{ environmentId: EnvironmentId.make(environmentId), projectId: ProjectId.make(projectId) }}
      isLookedAt={isFocused}
    />
  )
}
