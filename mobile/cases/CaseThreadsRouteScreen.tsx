import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { type NavigationProp, useIsFocused, useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { useIsCaseGone } from "../connection/goneCases"
import { setSelectedCase } from "../frame/navigation/selectedCase"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useRouteText } from "../theme/navigation/useRouteText"
import { CaseDetailView } from "./detail/CaseDetailView"
import { NoSuchCase } from "./detail/NoSuchCase"

/** The page of one case. */
export default function CaseThreadsRouteScreen() {
  const navigation = useNavigation<NavigationProp<ReactNavigation.RootParamList, "CaseThreads">>()
  const given = useRouteText("CaseThreads")
  const isFocused = useIsFocused()
  const [environmentId, projectId, tab] = [given("environmentId"), given("projectId"), given("tab")]

  useEffect(() => {
    if (environmentId !== null && projectId !== null) setSelectedCase({ environmentId, projectId })
  }, [environmentId, projectId])

  const ref =
    environmentId === null || projectId === null
      ? null
      : { environmentId: EnvironmentId.make(environmentId), projectId: ProjectId.make(projectId) }
  const isGone = useIsCaseGone(ref)
  const goBack = useGoBack("cases")
  if (ref === null || isGone) return <NoSuchCase screenTitle="案件" onBack={goBack} />
  return (
    <CaseDetailView
      key={`${environmentId}:${projectId}`}
      caseRef={ref}
      isSeen={isFocused}
      inAddress={{ tab, write: (open) => navigation.setParams({ tab: open }) }}
    />
  )
}
