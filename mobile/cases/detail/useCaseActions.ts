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

/** Where a case leads. */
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
      // A case that is still being loaded has its folder all the same: the file's page waits for it.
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
