import type { VeskoraCaseMaterial } from "@quarnix/contracts/product/caseMethods"
import { useNavigation } from "@react-navigation/native"
import { beginQuestion } from "../../composer/beginQuestion"
import { showAlert } from "../../platform/screen/alerts"
import type { Case } from "../data/useCase"
import {
  caseMaterialFileTarget,
  caseMaterialUnavailableHint,
  type MaterialFileTarget
} from "../rules/caseMaterials"

/** What can be opened or begun from the page of a case. */
export const useCaseActions = ({ project, ref }: Case) => {
  const navigation = useNavigation()
  const { environmentId, projectId } = ref

  const openFile = ({ fullPath, name, size }: MaterialFileTarget, version?: number) =>
    navigation.navigate("CaseFile", {
      environmentId,
      projectId,
      fullPath,
      name,
      ...(size !== null && { size: String(size) }),
      ...(version !== undefined && { version: String(version) })
    })

  return {
    openFile,
    openFileTree: () => navigation.navigate("CaseFiles", { environmentId, projectId }),
    openMaterial: (material: VeskoraCaseMaterial) => {
      // While the case is being loaded, the paper's own path stands in for the folder: the file's page waits for the case.
      const folder = project === null ? material.path : project.workspaceRoot
      const target = caseMaterialFileTarget(material, folder)
      const { name, version, versionCount } = material
      if (target === null) showAlert(name, caseMaterialUnavailableHint(material))
      else openFile(target, version !== null && versionCount > 1 ? version : undefined)
    },
    /** Begins a conversation about the case. */
    ask: () => beginQuestion(navigation, { kind: "computer", environmentId, projectId })
  }
}

export type CaseActions = ReturnType<typeof useCaseActions>
