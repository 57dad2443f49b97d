import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { caseEntriesAtom } from "../../cases/data/caseEntriesAtom"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useServerConfigs } from "../../connection/environmentServers"
import { caseForPdf, OLD_COMPUTER_MESSAGE, supportsImageProcessing } from "./imageMaterials"
import { useImageBatch } from "./imageProcessing"

export interface ImageComputer {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly online: boolean
  readonly supported: boolean
}

const useImageComputers = (): ReadonlyArray<ImageComputer> => {
  const { environments, hiddenEnvironmentIds } = useTabEnvironments()
  const configs = useServerConfigs()
  return environments
    .filter(({ environmentId }) => !hiddenEnvironmentIds.has(environmentId))
    .map(({ connectionState, environmentId, label }) => ({
      environmentId,
      label,
      online: connectionState === "connected",
      supported: supportsImageProcessing(configs.get(environmentId)?.environment.capabilities)
    }))
}

/** The computer that does the work: that of the batch, also while it is away; before there is one, the first that can. */
export const useActiveImageComputer = () => {
  const { environmentId, materials } = useImageBatch()
  const computers = useImageComputers()
  const usable = computers.filter(({ online, supported }) => online && supported)
  const locked = materials.length > 0 && environmentId !== null
  const own = (locked ? computers : usable).find((each) => each.environmentId === environmentId)
  return { computers, usable, locked, active: own ?? (locked ? null : (usable[0] ?? null)) }
}

/** Why no computer can do the work. */
export const whyNoImageComputer = (computers: ReadonlyArray<ImageComputer>): string => {
  if (computers.length === 0) return "还没有连接电脑，先在设置里配对电脑。"
  return computers.some(({ online, supported }) => online && !supported)
    ? OLD_COMPUTER_MESSAGE
    : "电脑不在线，连上后才能处理图片。"
}

/** The cases of a computer, the one with the latest activity first. */
export const useImageCases = (environmentId: string | null) => {
  const { projectId } = useImageBatch()
  const entries = useAtomValue(caseEntriesAtom).filter((entry) => entry.environmentId === environmentId)
  return { entries, latest: entries[0] ?? null, selected: caseForPdf(entries, projectId) }
}
