import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { StackActions, useNavigation } from "@react-navigation/native"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { showTopToast } from "../../theme/overlays/topToast"
import { CaseFilePicker } from "../widgets/CaseFilePicker"
import { isImageFileName, MAX_MATERIALS } from "./imageMaterials"
import { useImageBatch } from "./useImageBatch"

/** The folder of a case. A press on an image adds it to the batch. */
export default function ImageCaseFilesScreen() {
  const navigation = useNavigation()
  const given = useRouteText("ImageProcessingCaseFiles")
  const batch = useImageBatch("ImageProcessingCaseFiles")
  const [environmentId, projectId] = [given("environmentId") ?? "none", given("projectId") ?? ""]
  const take = async (name: string, path: string) => {
    const added = batch.addCaseImage(EnvironmentId.make(environmentId), { projectId, path, name })
    navigation.dispatch(StackActions.popTo("ImageProcessing", { batch: batch.draftKey }, { merge: true }))
    if (!(await added)) showTopToast(`最多 ${MAX_MATERIALS} 个素材`)
  }
  return (
    <CaseFilePicker
      environmentId={environmentId}
      projectId={projectId}
      refusalOf={(name) => (isImageFileName(name) ? null : "只能选图片（png、jpg、heic、webp）")}
      onPick={({ fullPath, name }) => void take(name, fullPath)}
    />
  )
}
