import { useAtomValue } from "@effect/atom-react/Hooks"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { useCaseToStoreIn } from "../computers/caseToStoreIn"
import { computersForWork, toolComputersAtom } from "../computers/toolComputers"
import type { ImageBatch } from "./batch/imageBatch"
import { supportsImageProcessing } from "./imageMaterials"
import { useBatchState } from "./openBatches"

const imageComputersAtom = toolComputersAtom("images", supportsImageProcessing)

/**
 * The computer that does the work, and those to choose from. A batch with images stays with its computer, also while that is away,
 * and nothing can be chosen any more.
 */
export const useActiveImageComputer = (batch: ImageBatch) => {
  const { caseOn, environmentId, materials } = useBatchState(batch)
  const computers = useAtomValue(imageComputersAtom)
  if (materials.length === 0 || environmentId === null)
    return { computers, ...computersForWork(computers, environmentId, caseOn) }
  const own = computers.find((each) => each.environmentId === environmentId)
  return { computers, active: own ?? null, offered: [] }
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
