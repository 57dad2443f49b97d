import { useAtomValue } from "@effect/atom-react/Hooks"
import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import type * as Atom from "effect/reactivity/Atom"
import { useEffect, useRef } from "react"
import { type AsOf, useAsOf } from "../../case-files/asOf"
import {
  askAgain,
  askUnlessJustAnswered,
  JUST_NOW_MS,
  type Known,
  useKnown
} from "../../connection/cachedQuery"
import { useReachability } from "../../connection/computers/reachability"
import { useAbsence } from "../../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { useProject } from "../../connection/environmentProjects"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { supportsCaseList } from "../../docket/caseListAtom"
import { workbenchOf } from "../../mailbox/records/workbenchAnswers"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { hasOtherDates } from "../rules/presentDates"
import { caseMaterialsAtom, caseOverviewAtom } from "./caseDetailAtoms"

const WHEN_BACK = "，连接后可同步案件"

export interface CaseDetail<Answer> {
  readonly data: Answer | null
  /** The moment at which the phone asked for the answer. */
  readonly askedAt: number
  /** When the phone got the answer, in ISO 8601. */
  readonly fetchedAt: string | null
  /** How old the answer is. Null while it need not be called old. */
  readonly asOf: AsOf | null
  /** True while there is nothing to show yet, but soon will be. */
  readonly loading: boolean
  /** Why there is no answer, or no newer one. */
  readonly error: string | null
  readonly refresh: () => Promise<void>
}

const useCaseDetail = <Answer>(
  { environmentId }: ScopedProjectRef,
  cell: Atom.Atom<Known<Answer>>,
  active: boolean
): CaseDetail<Answer> => {
  const [known] = useKnown([cell], active)
  const { answer, askedAt, error, fetchedAt, isAsking } = known!
  const asOf = useAsOf(environmentId, known)
  const reachability = useReachability(environmentId)
  const absence = useAbsence(environmentId)
  const away = useIsPhoneOffline() ? PHONE_OFFLINE : `电脑${absence}`
  const asked = error === null ? null : userFacingErrorText(error, "没能同步案件，请检查电脑连接后重试")
  return {
    data: answer,
    askedAt,
    fetchedAt,
    asOf,
    loading: answer === null && (reachability === "soon" || (reachability === "here" && isAsking)),
    error: { here: asked, soon: null, away: away + WHEN_BACK }[reachability],
    refresh: () => askAgain([cell])
  }
}

/** Changes when the computer says something new of the case elsewhere: of its name, its dates, a to-do, or that it was deleted. */
const useNewsOfCase = (ref: ScopedProjectRef): string => {
  const title = useProject(ref)?.title
  const isOfCase = ({ projectId }: { readonly projectId?: string | null | undefined }) =>
    projectId === ref.projectId
  const dates = useAtomValue(workbenchOf(ref.environmentId), ({ answer }) =>
    JSON.stringify([
      answer?.events.filter(isOfCase),
      // The page knows by itself which of them are done.
      answer?.tasks.filter(isOfCase).map(({ taskId }) => taskId)
    ])
  )
  return `${title} ${dates}`
}

/** Both hooks keep the last known answer while the computer is away, and take over what it publishes meanwhile. */
export const useCaseOverview = (ref: ScopedProjectRef, active: boolean) => {
  const { environmentId, projectId } = ref
  const cell = caseOverviewAtom({ environmentId, input: { projectId } })
  const { answer, answeredAt, isAsking, isFromCache } = useAtomValue(cell)
  const news = useNewsOfCase(ref)
  const askedAfter = useRef(news)
  // Without this, a hearing that was cancelled would stay on the page for another minute. An answer that has just come, or is on
  // its way, may be older than the news. So the computer is asked once more, but not twice in a second.
  useEffect(() => {
    // A page that nobody sees asks when it is seen again.
    if (!active) askedAfter.current = news
    if (isAsking || askedAfter.current === news) return
    const ask = () => {
      askedAfter.current = news
      appAtomRegistry.refresh(cell)
    }
    const timer = setTimeout(ask, Math.max(0, answeredAt + JUST_NOW_MS - Date.now()))
    return () => clearTimeout(timer)
  }, [active, answeredAt, cell, isAsking, news])
  const detail = useCaseDetail(ref, cell, active)
  const askedWith = useRef<VeskoraCaseOverview["timeline"]>(undefined)
  // The workbench must know of a hearing that has moved, too, before the lawyer leaves and the computer is out of reach. It is
  // asked for only then: on a bad network, the dates of all cases take seconds, and what she opens next waits for them.
  useEffect(() => {
    if (!active || isAsking || isFromCache || answer === null) return
    if (askedWith.current === answer.timeline) return
    askedWith.current = answer.timeline
    const workbench = workbenchOf(environmentId)
    const known = appAtomRegistry.get(workbench).answer
    if (known === null || hasOtherDates(answer, known)) askUnlessJustAnswered([workbench])
  }, [active, answer, environmentId, isAsking, isFromCache])
  return detail
}

export const useCaseMaterials = (ref: ScopedProjectRef, active: boolean) => {
  const { environmentId, projectId } = ref
  return useCaseDetail(ref, caseMaterialsAtom({ environmentId, input: { projectId } }), active)
}

/** The computer that has the case. */
export const useCaseComputer = (environmentId: ScopedProjectRef["environmentId"]) => {
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  return {
    reachability: useReachability(environmentId),
    /** Whether the computer keeps overviews of its cases. Null before it has said so. */
    hasOverviews: capabilities === undefined ? null : supportsCaseList(capabilities)
  }
}
