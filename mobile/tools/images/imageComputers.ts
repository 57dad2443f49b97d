import { useAtomValue } from "@effect/atom-react/Hooks"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { useCaseToStoreIn } from "../computers/caseToStoreIn"
import { isUsable, toolComputersAtom } from "../computers/toolComputers"
import type { ImageBatch } from "./batch/imageBatch"
import { supportsImageProcessing } from "./imageMaterials"
import { useBatchState } from "./openBatches"

const imageComputersAtom = toolComputersAtom("images", supportsImageProcessing)

/**
 * The computer that does the work. A batch with images stays with its computer, also while that is away. An empty one gets the
 * chosen computer, or the first that can do the work.
 */
export const useActiveImageComputer = (batch: ImageBatch) => {
  const { environmentId, materials } = useBatchState(batch)
  const computers = useAtomValue(imageComputersAtom)
  const isBound = materials.length > 0 && environmentId !== null
  const usable = computers.filter(isUsable)
  const own = (isBound ? computers : usable).find((each) => each.environmentId === environmentId)
  return {
    computers,
    /** The computers to choose from. Empty once there are images, which stay with their computer. */
    offered: isBound ? [] : usable,
    active: own ?? (isBound ? null : (usable[0] ?? null))
  }
}

/** Whether the images wait for a computer that was removed from the phone, as they would do for ever. */
export const useIsComputerRemoved = (batch: ImageBatch): boolean => {
  const { environmentId, materials } = useBatchState(batch)
  const { isReady, presentation } = useEnvironmentPresentation(environmentId)
  return isReady && presentation === null && environmentId !== null && materials.length > 0
}

/** The case that the PDF goes into. */
export const useCaseForPdf = (batch: ImageBatch, environmentId: string | null) => {
  const { caseOn, projectId } = useBatchState(batch)
  const chosen = caseOn === null || projectId === null ? null : { environmentId: caseOn, projectId }
  return useCaseToStoreIn(environmentId, chosen)
}
