import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { type NavigationProp, useIsFocused, useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { useEnvironmentPresentation } from "../connection/computers/environments"
import { setSelectedCase } from "../frame/navigation/selectedCase"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useRouteText } from "../theme/navigation/useRouteText"
import { EmptyScreen } from "../theme/views/EmptyState"
import { CaseDetailView } from "./detail/CaseDetailView"

const NoCase = () => (
  <EmptyScreen
    screenTitle="案件"
    onBack={useGoBack("cases")}
    title="没有找到这个案件"
    detail="请从案件列表打开。"
  />
)

/** One case. */
export default function CaseThreadsRouteScreen() {
  const navigation = useNavigation<NavigationProp<ReactNavigation.RootParamList, "CaseThreads">>()
  const given = useRouteText("CaseThreads")
  const isFocused = useIsFocused()
  const [environmentId, projectId, tab] = [given("environmentId"), given("projectId"), given("tab")]

  useEffect(() => {
    if (environmentId !== null && projectId !== null) setSelectedCase({ environmentId, projectId })
  }, [environmentId, projectId])

  // An old link may lead to a computer that was removed, or belongs to another account.
  const { isReady, presentation } = useEnvironmentPresentation(EnvironmentId.make(environmentId ?? "none"))
  if (environmentId === null || projectId === null || (isReady && presentation === null)) {
    return <NoCase />
  }
  return (
    <CaseDetailView
      key={`${environmentId}:${projectId}`}
      caseRef={{ environmentId: EnvironmentId.make(environmentId), projectId: ProjectId.make(projectId) }}
      isSeen={isFocused}
      inAddress={{ tab, write: (open) => navigation.setParams({ tab: open }) }}
    />
  )
}
