import { useAtomValue } from "@effect/atom-react/Hooks"
import { caseToStoreIn } from "../computers/caseToStoreIn"
import { isUsable, toolComputersAtom } from "../computers/toolComputers"
import { useCasesOf } from "../computers/useCasesOf"
import { supportsImageProcessing } from "./imageMaterials"
import { useImageBatch } from "./imageProcessing"

const imageComputersAtom = toolComputersAtom("images", supportsImageProcessing)

/** The computer that does the work: that of the batch, also while it is away; before there is one, the first that can. */
export const useActiveImageComputer = () => {
  const { environmentId, materials } = useImageBatch()
  const computers = useAtomValue(imageComputersAtom)
  const isBound = materials.length > 0 && environmentId !== null
  const usable = computers.filter(isUsable)
  const own = (isBound ? computers : usable).find((each) => each.environmentId === environmentId)
  return {
    computers,
    /** Once there are images, none else can take over. */
    offered: isBound ? [] : usable,
    active: own ?? (isBound ? null : (usable[0] ?? null))
  }
}

/** The case that the PDF goes into. */
export const useCaseForPdf = (environmentId: string | null) =>
  caseToStoreIn(useCasesOf(environmentId), useImageBatch().projectId)
