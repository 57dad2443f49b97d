import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraReviewStartSource } from "@quarnix/contracts/product/reviewMethods"
import { StackActions, useNavigation, useRoute } from "@react-navigation/native"
import { type ReactNode, useRef, useState } from "react"
import { tellToolFailure } from "../../computers/tellToolFailure"
import { ComputerWorkCard, ComputerWorkSheet } from "../../widgets/ComputerWork"
import { beginReview, isToBegin, reviewOf } from "../service/beginReview"

/** Hands a contract over, and shows its review in place of the screen on which it was chosen. */
export const useStartReview = (environmentId: string, whatIsThere: string) => {
  const navigation = useNavigation()
  const { key } = useRoute()
  const isStarting = useRef(false)
  const [startedAt, setStartedAt] = useState<number | null>(null)

  const toList = () => navigation.dispatch(StackActions.popTo("ContractReview"))

  const begin = async (source: VeskoraReviewStartSource): Promise<void> => {
    const review = reviewOf(EnvironmentId.make(environmentId), source)
    if (!(await isToBegin(review))) return toList()
    setStartedAt(Date.now())
    try {
      const runId = await beginReview(review)
      // A notification may have led the user elsewhere meanwhile: what she reads there stays.
      navigation.dispatch((state) => {
        const place = state.routes.findIndex((route) => route.key === key)
        const routes = state.routes.flatMap((route, index) => {
          if (index === place) return { name: "ContractReviewRun", params: { environmentId, runId } }
          // The way back leads to all reviews, and not to the choice of a case for one that has begun.
          return index < place && route.name === "ContractReviewCase" ? [] : route
        })
        return { type: "RESET", payload: { ...state, routes, index: routes.length - 1 } }
      })
    } catch (error) {
      const isUnanswered = tellToolFailure("没能开始审查", error)
      // The list of reviews shows the new one as soon as the computer is back.
      if (isUnanswered) toList()
    }
  }
  const start = async (source: VeskoraReviewStartSource): Promise<void> => {
    if (isStarting.current) return
    isStarting.current = true
    await begin(source)
    isStarting.current = false
    setStartedAt(null)
  }
  const sheet: ReactNode = startedAt !== null && (
    <ComputerWorkSheet>
      <ComputerWorkCard
        flat
        startedAt={startedAt}
        steps={[
          { label: whatIsThere, state: "done" },
          { label: "交给电脑开始读", state: "active" }
        ]}
      />
    </ComputerWorkSheet>
  )
  return { isStarting: startedAt !== null, sheet, start }
}
