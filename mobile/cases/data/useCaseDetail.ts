import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import type * as Atom from "effect/reactivity/Atom"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { askAgain, type Known, useKnown } from "../../connection/cachedQuery"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { supportsCaseList } from "../caseListAtom"
import { caseMaterialsAtom, caseOverviewAtom } from "./caseDetailAtoms"

const WHEN_BACK = "，连接后可同步案件"

export interface CaseDetail<Answer> {
  readonly data: Answer | null
  /** The moment at which the phone asked for it. */
  readonly askedAt: number
  /** Nothing can be shown yet, but soon. */
  readonly loading: boolean
  /** Why there is nothing, or nothing newer. */
  readonly error: string | null
  readonly refresh: () => Promise<void>
}

const useCaseDetail = <Answer>(
  { environmentId }: ScopedProjectRef,
  cell: Atom.Atom<Known<Answer>>,
  active: boolean
): CaseDetail<Answer> => {
  const [known] = useKnown([cell], active)
  const { answer, askedAt, error, isAsking } = known!
  const { isConnected } = useCaseComputer(environmentId)
  const away = useIsPhoneOffline() ? PHONE_OFFLINE : "电脑离线"
  const asked = error === null ? null : userFacingErrorText(error, "没能同步案件，请检查电脑连接后重试")
  return {
    data: answer,
    askedAt,
    loading: isConnected && isAsking && answer === null,
    error: isConnected ? asked : away + WHEN_BACK,
    refresh: () => askAgain([cell])
  }
}

/** Each keeps what was known last while the computer is away, and follows what that publishes meanwhile. */
export const useCaseOverview = (ref: ScopedProjectRef, active: boolean) => {
  const { environmentId, projectId } = ref
  return useCaseDetail(ref, caseOverviewAtom({ environmentId, input: { projectId } }), active)
}

export const useCaseMaterials = (ref: ScopedProjectRef, active: boolean) => {
  const { environmentId, projectId } = ref
  return useCaseDetail(ref, caseMaterialsAtom({ environmentId, input: { projectId } }), active)
}

/** The computer that has the case. */
export const useCaseComputer = (environmentId: ScopedProjectRef["environmentId"]) => {
  const { presentation } = useEnvironmentPresentation(environmentId)
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  return {
    isConnected: presentation?.connection.phase === "connected",
    /** Whether it keeps overviews of its cases. Null before it has said so. */
    hasOverviews: capabilities === undefined ? null : supportsCaseList(capabilities)
  }
}
