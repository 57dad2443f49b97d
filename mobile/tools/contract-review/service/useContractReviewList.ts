import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraReviewListItem } from "@quarnix/contracts/product/reviewMethods"
import { useIsFocused } from "@react-navigation/native"
import * as Atom from "effect/reactivity/Atom"
import { useEffect } from "react"
import { JUST_NOW_MS } from "../../../connection/cachedQuery"
import { nameCaseAtom } from "../../../connection/environmentProjects"
import { useIsAppActive } from "../../../theme/time/useIsAppActive"
import { isUsable, toolComputersAtom } from "../../computers/toolComputers"
import { reviewPollingActive } from "../rules/reviewValues"
import { contractReviews } from "./contractReviews"
import { createLatestAnswer } from "./latestAnswer"

export interface ReviewRunListEntry extends VeskoraReviewListItem {
  readonly environmentId: EnvironmentId
}

const reviewComputersAtom = toolComputersAtom(
  "review",
  (capabilities) => (capabilities?.veskoraContractReview?.version ?? 0) >= 1
)

const runsOf = Atom.family((environmentId: EnvironmentId) => {
  let askedAt = 0
  const runs = createLatestAnswer(async () => {
    askedAt = Date.now()
    return (await contractReviews.list(environmentId, {})).runs
  })
  /**
   * Asks when a screen comes into view. That also happens after each picture that the lawyer chooses, so the computer is not
   * asked again right after an answer.
   */
  const look = async () => {
    // While the phone connects anew, no screen shows the answer, and it is forgotten.
    const isKnown = appAtomRegistry.get(runs.atom).answer !== null
    if (!isKnown || Math.abs(Date.now() - askedAt) >= JUST_NOW_MS) await runs.refresh()
  }
  return { ...runs, look }
})

/** The reviews of several computers, by their ids. */
const runsOfAll = Atom.family((key: string) => {
  const computers = (JSON.parse(key) as ReadonlyArray<EnvironmentId>).map((environmentId) => ({
    environmentId,
    runs: runsOf(environmentId)
  }))
  return {
    atom: Atom.make((get) =>
      computers.map(({ environmentId, runs }) => {
        const { answer, ...known } = get(runs.atom)
        const nameCase = get(nameCaseAtom(environmentId))
        const named = answer?.map((run): ReviewRunListEntry => ({
          ...run,
          environmentId,
          projectTitle: nameCase(run.projectId, run.projectTitle)
        }))
        return { ...known, answer: named ?? null }
      })
    ),
    look: () => Promise.all(computers.map(({ runs }) => runs.look())),
    refresh: () => Promise.all(computers.map(({ runs }) => runs.refresh()))
  }
})

const WATCHED_EVERY_MS = 5000

/** The latest reviews of all computers that are there. */
export const useContractReviewList = () => {
  const computers = useAtomValue(reviewComputersAtom)
  const all = runsOfAll(JSON.stringify(computers.filter(isUsable).map(({ environmentId }) => environmentId)))
  const known = useAtomValue(all.atom)
  const isActive = useIsAppActive()
  const isSeen = useIsFocused() && isActive
  useEffect(() => {
    if (isSeen) void all.look()
  }, [all, isSeen])
  const isAtWork = known.some(({ answer }) => answer?.some(({ status }) => reviewPollingActive(status)))
  useEffect(() => {
    if (!isSeen || !isAtWork) return
    const timer = setInterval(() => void all.look(), WATCHED_EVERY_MS)
    return () => clearInterval(timer)
  }, [all, isSeen, isAtWork])
  return {
    computers,
    runs: known
      .flatMap(({ answer }) => answer ?? [])
      .toSorted((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt)),
    isLoading: known.some(({ answer, isAsking }) => isAsking && answer === null),
    hasFailed: known.some(({ error }) => error !== null),
    refresh: all.refresh
  }
}
