import { useRouteText } from "../../../theme/navigation/useRouteText"
import { CaseFilePicker } from "../../widgets/CaseFilePicker"
import { isReviewableFileName } from "../rules/contractFiles"
import { useStartReview } from "./useStartReview"

export default function ContractReviewCaseFilesRouteScreen() {
  const given = useRouteText("ContractReviewCaseFiles")
  const [environmentId, projectId] = [given("environmentId") ?? "none", given("projectId") ?? ""]
  const { sheet, start } = useStartReview(environmentId, "文件已在电脑上")
  return (
    <>
      <CaseFilePicker
        environmentId={environmentId}
        projectId={projectId}
        refusalOf={(name) => (isReviewableFileName(name) ? null : "只能审 PDF、Word 或图片")}
        onPick={({ fullPath }) => void start({ kind: "case_file", path: fullPath, projectId })}
      />
      {sheet}
    </>
  )
}
