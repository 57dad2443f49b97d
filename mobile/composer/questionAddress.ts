import { placeOf, type QuestionPlace } from "../outbox/drafts/questions"
import { useRouteText } from "../theme/navigation/useRouteText"

// A question that another screen has begun, such as the page of a case, is written on a screen of its own. The address of that
// screen says where the question goes.

/** The parameters of the address that say where a question goes. */
export const questionAddress = (place: QuestionPlace) => ({
  asks: place === null ? "phone" : undefined,
  environmentId: place?.environmentId,
  projectId: place?.projectId
})

export interface AddressedQuestion {
  readonly place: QuestionPlace
  /** The key of the question. A link gives none. */
  readonly question: string | null
}

/** The question that the address names. Null if it names no place: the screen then shows the question of the tab. */
export const useAddressedQuestion = (): AddressedQuestion | null => {
  const given = useRouteText("Home")
  const [environmentId, projectId] = [given("environmentId"), given("projectId")]
  if (environmentId === null && given("asks") === null) return null
  const place =
    environmentId === null
      ? null
      : placeOf({ kind: "computer", environmentId, ...(projectId !== null && { projectId }) })
  return { place, question: given("question") }
}
