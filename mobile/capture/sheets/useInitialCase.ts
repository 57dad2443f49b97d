import { caseBadge } from "../../cases/caseKindBadge"
import type { CaseChoice } from "../../cases/picker/caseChoices"
import type { CaseRef } from "../../frame/navigation/selectedCase"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { useCaptureCaseChoices } from "../cases/useCaptureCaseChoices"

/** The case in which something is filed. */
export interface ChosenCase extends CaseRef, Pick<CaseChoice, "badge" | "title"> {}

/** The case for which a sheet was opened, and the computer, for which alone it may have been opened. */
export const useInitialCase = (
  route: "CaptureEvent" | "CaptureTodo"
): { readonly environmentId: string | null; readonly initialCase: ChosenCase | null } => {
  const choices = useCaptureCaseChoices()
  const given = useRouteText(route)
  const [environmentId, projectId, title] = [
    given("environmentId"),
    given("projectId"),
    given("projectTitle")
  ]
  if (environmentId === null || projectId === null) return { environmentId, initialCase: null }
  const known = choices.find((each) => each.environmentId === environmentId && each.projectId === projectId)
  const named = title && { environmentId, projectId, title, badge: caseBadge(title, null) }
  return { environmentId, initialCase: known ?? (named || null) }
}
