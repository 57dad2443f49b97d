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

/** What a form says about one client's date or to-do: its words, its place and its day. */
const DETAILS = ["text", "place", "when", "dueOn"]

/**
 * Forgets the case if nothing else was entered: what comes next may be another client's. Otherwise the case stays, or one
 * client's day and place would be filed with another.
 */
const forgetIdleCase = (name: string): void => {
  const form = keptValues.get(name, Predicate.isObjectKeyword)
  const isEntered = (detail: string) => Predicate.hasProperty(form, detail) && Boolean(form[detail])
  if (!Predicate.hasProperty(form, "picked") || DETAILS.some(isEntered)) return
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
  // The phone may not know the name of a new case yet. What is begun on its page belongs there all the same.
  const named = {
    environmentId,
    projectId,
    title: title ?? "这个案件",
    badge: title && caseBadge(title, null)
  }
  return { environmentId, onlyCasesOf: null, initialCase: known ?? named, name }
}
