import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraReviewStartSource } from "@quarnix/contracts/product/reviewMethods"
import { StackActions, useNavigation, useRoute } from "@react-navigation/native"
import { type ReactNode, useRef, useState } from "react"
import { ComputerWorkCard, ComputerWorkSheet } from "../../widgets/ComputerWork"
import { beginReview, subjectOf } from "../service/beginReview"
import { forgetContractPages } from "../service/contractPages"
import { tellToolFailure } from "../../computers/tellToolFailure"
import { contractReviews } from "../service/contractReviews"

/** Hands a contract over, and shows its review in place of the screen on which it was chosen. */
export const useStartReview = (environmentId: string, whatIsThere: string) => {
  const navigation = useNavigation()
  const { key } = useRoute()
  const isStarting = useRef(false)
  const [startedAt, setStartedAt] = useState<number | null>(null)

  const start = async (source: VeskoraReviewStartSource): Promise<void> => {
    if (isStarting.current) return
    isStarting.current = true
    setStartedAt(Date.now())
    try {
      const computer = EnvironmentId.make(environmentId)
      const runId = await beginReview(
        { environmentId: computer, projectId: source.projectId, subject: subjectOf(source) },
        () => contractReviews.start(computer, { source })
      )
      if (source.kind === "upload") forgetContractPages({ areTaken: true })
      // A notification may have led the user elsewhere meanwhile: what she reads there stays.
      navigation.dispatch(({ key: target }) => ({
        ...StackActions.replace("ContractReviewRun", { environmentId, runId }),
        source: key,
        target
      }))
    } catch (error) {
      const mayHaveBegun = tellToolFailure("没能开始审查", error)
      // The list there shows it as soon as the computer is back.
      if (mayHaveBegun && navigation.isFocused()) navigation.dispatch(StackActions.popTo("ContractReview"))
    }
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
