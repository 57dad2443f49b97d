import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { tabEnvironmentsAtom } from "../../../connection/computers/tabEnvironments"
import { serverEnvironment } from "../../../connection/environmentServers"

export interface ReviewComputer {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly online: boolean
  readonly supported: boolean
}

const supportsContractReview = (capabilities: ExecutionEnvironmentCapabilities | undefined): boolean =>
  (capabilities?.veskoraContractReview?.version ?? 0) >= 1

const reviewComputersAtom = Atom.make((get): ReadonlyArray<ReviewComputer> => {
  const { environments, hiddenEnvironmentIds } = get(tabEnvironmentsAtom)
  return environments
    .filter(({ environmentId }) => !hiddenEnvironmentIds.has(environmentId))
    .map(({ connectionState, environmentId, label }) => ({
      environmentId,
      label,
      online: connectionState === "connected",
      supported: supportsContractReview(
        get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities
      )
    }))
}).pipe(Atom.withLabel("mobile:review-computers"))

export const useReviewComputers = () => useAtomValue(reviewComputersAtom)

/** Only these can be given a contract right now. */
export const canReview = ({ online, supported }: ReviewComputer): boolean => online && supported

/** Why no contract can be reviewed. Null where one can. */
export const reviewObstacle = (computers: ReadonlyArray<ReviewComputer>): string | null => {
  if (computers.some(canReview)) return null
  if (computers.length === 0) return "还没有连接电脑，先在设置里配对电脑。"
  return computers.some(({ online }) => online)
    ? "这台电脑的梧岚版本太旧，请先更新"
    : "电脑不在线，连上后才能审合同。"
}
