import * as Predicate from "effect/Predicate"
import { useEffect } from "react"
import { caseBadge } from "../../docket/caseKindBadge"
import { keptName } from "../../kept/keptStore"
import { keptValues } from "../../kept/keptValues"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { useCaptureCaseChoices } from "../cases/useCaptureCaseChoices"
import type { ChosenCase } from "./captureForms"

interface OpenedFor {
  /** The computer for which the sheet was opened. Null if it was opened for none. */
  readonly environmentId: string | null
  /** Set if the sheet was opened for a computer, but for none of its cases. Then only these can be chosen. */
  readonly onlyCasesOf: string | null
  readonly initialCase: ChosenCase | null
  /** The name under which the form is kept. Each case has its own, so that nothing is filed in the wrong one. */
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
