import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { StackActions, useNavigation } from "@react-navigation/native"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { ToolCasePicker } from "../widgets/ToolCasePicker"
import { useCaseForPdf } from "./imageComputers"
import { useImageBatch } from "./useImageBatch"

/** The cases of the computer that makes the PDF: to put it there, or to take images from. */
export default function ImageCaseScreen() {
  const navigation = useNavigation()
  const given = useRouteText("ImageProcessingCase")
  const environmentId = given("environmentId") ?? "none"
  const batch = useImageBatch("ImageProcessingCase")
  const { draftKey } = batch
  const chosen = useCaseForPdf(batch, environmentId)
  return given("mode") === "browse" ? (
    <ToolCasePicker
      environmentId={environmentId}
      title="选案件"
      subtitle="从哪个案件里选图片"
      leadsOn
      onPick={({ projectId }) =>
        navigation.navigate("ImageProcessingCaseFiles", { batch: draftKey, environmentId, projectId })
      }
    />
  ) : (
    <ToolCasePicker
      environmentId={environmentId}
      title="存进哪个案件"
      subtitle="PDF 会存进这个案件的产出"
      chosen={chosen}
      onPick={({ projectId }) => {
        batch.chooseComputer(EnvironmentId.make(environmentId))
        batch.change({ projectId })
        // The case also goes into the page's address, so that a browser still has it after a reload.
        navigation.dispatch(
          StackActions.popTo("ImageProcessing", { batch: draftKey, environmentId, projectId })
        )
      }}
    />
  )
}
