import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraReviewFinding } from "@quarnix/contracts/product/reviewMethods"
import { useIsFocused } from "@react-navigation/native"
import * as Atom from "effect/reactivity/Atom"
import { useEffect } from "react"
import { useReachability } from "../../../connection/computers/reachability"
import { nameCaseAtom } from "../../../connection/environmentProjects"
import { onceAtATime } from "../../../connection/underWay"
import { useIsAppActive } from "../../../theme/time/useIsAppActive"
import { tellToolFailure } from "../../computers/tellToolFailure"
import { toolErrorText } from "../../computers/toolErrorText"
import { reviewPollingActive } from "../rules/reviewValues"
import { contractReviews } from "./contractReviews"
import { createLatestAnswer } from "./latestAnswer"

const CONTRACT_REVIEW_POLL_INTERVAL_MS = 3000

/** Shared by all screens of the run, so that a decision made on one shows on the others. */
const runOf = Atom.family((key: string) => {
  const [environmentId, runId] = JSON.parse(key) as [EnvironmentId, string]
  return createLatestAnswer(() => contractReviews.get(environmentId, { runId }))
})

export const decisionName = (findingId: string): string => `review decision ${findingId}`

interface Decision {
  readonly findingId: string
  readonly decision: "adopted" | "rejected"
  readonly rewrittenText: string | null
}

/** One review. It is asked for whenever its screen is seen, and every few seconds while the computer works on it. */
export const useContractReviewRun = (environment: string, runId: string) => {
  const environmentId = EnvironmentId.make(environment)
  const run = runOf(JSON.stringify([environmentId, runId]))
  const { answer: detail, error, isAsking } = useAtomValue(run.atom)
  const nameCase = useAtomValue(nameCaseAtom(environmentId))
  const reachability = useReachability(environmentId)
  const isActive = useIsAppActive()
  const isSeen = useIsFocused() && isActive
  const isMoving = detail !== null && reviewPollingActive(detail.status)
  useEffect(() => {
    if (isSeen && reachability !== "soon") void run.refresh()
  }, [run, isSeen, reachability])
  useEffect(() => {
    if (!isSeen || !isMoving) return
    const timer = setInterval(run.refresh, CONTRACT_REVIEW_POLL_INTERVAL_MS)
    return () => clearInterval(timer)
  }, [run, isSeen, isMoving])

  return {
    detail: detail && { ...detail, projectTitle: nameCase(detail.projectId, detail.projectTitle) },
    isHere: reachability === "here",
    error: error === null || isAsking ? null : toolErrorText(error),
    refresh: run.refresh,
    /** Answers whether the computer has stored the decision. A failure is shown in an alert. */
    decide: async (decision: Decision): Promise<boolean> => {
      const finding = await onceAtATime(decisionName(decision.findingId), () =>
        contractReviews
          .decide(environmentId, decision)
          .catch((failure: unknown): VeskoraReviewFinding | null => {
            tellToolFailure("没能保存", failure)
            return null
          })
      )
      if (finding === null) return false
      run.change((now) => ({
        ...now,
        findings: now.findings.map((each) => (each.findingId === finding.findingId ? finding : each))
      }))
      return true
    }
  }
}
