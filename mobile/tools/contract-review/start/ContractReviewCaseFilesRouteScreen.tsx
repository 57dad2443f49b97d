import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { View } from "react-native"
import { ThreadFileNavigatorPane } from "../../../case-files/folders/ThreadFileNavigatorPane"
import { useGoBack } from "../../../theme/navigation/useGoBack"
import { useRouteText } from "../../../theme/navigation/useRouteText"
import { showTopToast } from "../../../theme/overlays/topToast"
import { isReviewableFileName } from "../rules/contractFiles"
import { useStartReview } from "./useStartReview"

/** The folder of a case, to choose the contract in it. */
export default function ContractReviewCaseFilesRouteScreen() {
  const given = useRouteText("ContractReviewCaseFiles")
  const [environmentId, projectId] = [given("environmentId") ?? "", given("projectId") ?? ""]
  const goBack = useGoBack("tools")
  const { sheet, start } = useStartReview(environmentId, "文件已在电脑上")
  return (
    <View className="flex-1">
      <ThreadFileNavigatorPane
        environmentId={EnvironmentId.make(environmentId)}
        cwd={`veskora://case/${encodeURIComponent(projectId)}`}
        projectName={given("projectTitle") ?? ""}
        onBack={goBack}
        onSelectFile={({ fullPath, name }) => {
          if (isReviewableFileName(name)) void start({ kind: "case_file", path: fullPath, projectId })
          else showTopToast("只能审 PDF、Word 或图片")
        }}
      />
      {sheet}
    </View>
  )
}
