import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { StackActions, useNavigation } from "@react-navigation/native"
import { ThreadFileNavigatorPane } from "../../case-files/folders/ThreadFileNavigatorPane"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { showTopToast } from "../../theme/overlays/topToast"
import { isImageFileName, MAX_MATERIALS } from "./imageMaterials"
import { imageBatch } from "./imageProcessing"

/** What lies in a case. A touch on an image takes it along. */
export default function ImageCaseFilesScreen() {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const given = useRouteText("ImageProcessingCaseFiles")
  const environmentId = EnvironmentId.make(given("environmentId") ?? "")
  const projectId = given("projectId") ?? ""
  const take = async (name: string, path: string) => {
    const added = imageBatch.addCaseImage(environmentId, { projectId, path, name })
    navigation.dispatch(StackActions.popTo("ImageProcessing"))
    if (!(await added)) showTopToast(`最多 ${MAX_MATERIALS} 个素材`)
  }
  return (
    <ThreadFileNavigatorPane
      environmentId={environmentId}
      cwd={`veskora://case/${projectId}`}
      projectName={given("projectTitle") ?? "案件"}
      onBack={goBack}
      onSelectFile={({ fullPath, name }) => {
        if (isImageFileName(name)) void take(name, fullPath)
        else showTopToast("只能选图片（png、jpg、heic、webp）")
      }}
    />
  )
}
