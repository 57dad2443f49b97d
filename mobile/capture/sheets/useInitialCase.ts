import { useRouteText } from "../../theme/navigation/useRouteText"
import { badgeOf, type CaptureCaseChoice } from "../cases/captureCaseChoices"

/** The case that a sheet was opened for, and the computer if it was opened for no more than that. */
export const useInitialCase = (
  route: "CaptureEvent" | "CaptureTodo",
  choices: ReadonlyArray<CaptureCaseChoice>
): { readonly environmentId: string | null; readonly initialCase: CaptureCaseChoice | null } => {
  const given = useRouteText(route)
  const [environmentId, projectId, title] = [
    given("environmentId"),
    given("projectId"),
    given("projectTitle")
  ]
  if (environmentId === null || projectId === null) return { environmentId, initialCase: null }
  const known = choices.find((each) => each.environmentId === environmentId && each.projectId === projectId)
  const named = title && { environmentId, projectId, title, badge: badgeOf(title), subtitle: null }
  return { environmentId, initialCase: known ?? (named || null) }
}
