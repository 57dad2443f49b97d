import { useAtomValue } from "@effect/atom-react/Hooks"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { useCaseToStoreIn } from "../computers/caseToStoreIn"
import { isUsable, isUsableSoon, toolComputersAtom } from "../computers/toolComputers"
import type { ImageBatch } from "./batch/imageBatch"
import { supportsImageProcessing } from "./imageMaterials"
import { useBatchState } from "./openBatches"

const imageComputersAtom = toolComputersAtom("images", supportsImageProcessing)

/**
 * The computer that does the work. A batch with images stays with its computer, also while that is away. An empty one gets the
 * chosen computer, or the first that can do the work. If the chosen one has the case, and is only being connected, it is waited
 * for: a PDF from another computer could not go into that case.
 */
export const useActiveImageComputer = (batch: ImageBatch) => {
  const { caseOn, environmentId, materials } = useBatchState(batch)
  const computers = useAtomValue(imageComputersAtom)
  const isBound = materials.length > 0 && environmentId !== null
  const own = computers.find(
    (each) =>
      each.environmentId === environmentId &&
      (isBound || isUsable(each) || (environmentId === caseOn && isUsableSoon(each)))
  )
  const offered = computers.filter((each) => each === own || isUsable(each))
  return {
    computers,
    /** The computers to choose from. Empty once there are images, which stay with their computer. */
    offered: isBound ? [] : offered,
    active: own ?? (isBound ? null : (offered[0] ?? null))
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
