import * as Predicate from "effect/Predicate"
import { useEffect } from "react"
import { caseBadge } from "../../docket/caseKindBadge"
import { keptName } from "../../kept/keptStore"
import { keptValues } from "../../kept/keptValues"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { useCaptureCaseChoices } from "../cases/useCaptureCaseChoices"
import type { ChosenCase } from "./captureForms"

interface OpenedFor {
  /** The computer for which the sheet may have been opened. */
  readonly environmentId: string | null
  /** The same where it was opened for no case of that computer: then others have nothing to choose from. */
  readonly onlyCasesOf: string | null
  readonly initialCase: ChosenCase | null
  /** Under it is kept what is typed. What was begun for one case must not be filed in the next. */
  readonly name: string
}

/** Of a form in which nothing was written, the case is forgotten: what comes next may be another client's. */
const forgetIdleCase = (name: string): void => {
  const form = keptValues.get(name, Predicate.isObjectKeyword)
  if (!Predicate.hasProperty(form, "picked") || !Predicate.hasProperty(form, "text") || form.text !== "")
    return
  const { picked: _, ...rest } = form
  keptValues.keep(name, rest)
}

/** The case for which a sheet was opened. */
export const useInitialCase = (route: "CaptureEvent" | "CaptureTodo"): OpenedFor => {
  const choices = useCaptureCaseChoices()
  const given = useRouteText(route)
  const [environmentId, projectId, title] = [
    given("environmentId"),
    given("projectId"),
    given("projectTitle")
  ]
  const name = keptName(environmentId ?? "", projectId ?? "", route)
  useEffect(() => () => forgetIdleCase(name), [name])
  if (environmentId === null || projectId === null) {
    return { environmentId, onlyCasesOf: environmentId, initialCase: null, name }
  }
  const known = choices.find((each) => each.environmentId === environmentId && each.projectId === projectId)
  const named = title && { environmentId, projectId, title, badge: caseBadge(title, null) }
  return { environmentId, onlyCasesOf: null, initialCase: known ?? (named || null), name }
}
