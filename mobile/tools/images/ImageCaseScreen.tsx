import { useNavigation } from "@react-navigation/native"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { CasePicker } from "../widgets/CasePicker"
import { useCaseForPdf } from "./imageComputers"
import { imageBatch } from "./imageProcessing"

/** The cases of the computer that makes the PDF: to put it there, or to take images from. */
export default function ImageCaseScreen() {
  const navigation = useNavigation()
  const goBack = useGoBack("tools")
  const given = useRouteText("ImageProcessingCase")
  const environmentId = given("environmentId") ?? ""
  const chosen = useCaseForPdf(environmentId)
  return given("mode") === "browse" ? (
    <CasePicker
      environmentId={environmentId}
      title="选案件"
      subtitle="从哪个案件里选图片"
      onPress={({ projectId, title: projectTitle }) =>
        navigation.navigate("ImageProcessingCaseFiles", { environmentId, projectId, projectTitle })
      }
    />
  ) : (
    <CasePicker
      environmentId={environmentId}
      title="存进哪个案件"
      subtitle="PDF 会存进这个案件的产出"
      chosen={chosen}
      onPress={({ projectId }) => {
        imageBatch.change({ projectId })
        goBack()
      }}
    />
  )
}
