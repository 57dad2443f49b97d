import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { caseAddress } from "../../case-files/caseOfAnswer"
import { ThreadFileNavigatorPane } from "../../case-files/folders/ThreadFileNavigatorPane"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { showTopToast } from "../../theme/overlays/topToast"
import { useCaseName } from "../computers/useCasesOf"

interface CaseFilePickerProps {
  readonly environmentId: string
  readonly projectId: string
  /** Why a file of this name cannot be chosen, if it cannot. */
  readonly refusalOf: (name: string) => string | null
  readonly onPick: (file: FilesystemBrowseEntry) => void
}

/** The folder of a case, to choose a file in it. */
export function CaseFilePicker({ environmentId, onPick, projectId, refusalOf }: CaseFilePickerProps) {
  const caseName = useCaseName(environmentId, projectId)
  return (
    <ThreadFileNavigatorPane
      environmentId={EnvironmentId.make(environmentId)}
      cwd={caseAddress(projectId)}
      projectName={caseName ?? "案件"}
      onBack={useGoBack("tools")}
      refusalOf={refusalOf}
      onSelectFile={(file) => {
        const refusal = refusalOf(file.name)
        if (refusal === null) onPick(file)
        else showTopToast(refusal)
      }}
    />
  )
}
