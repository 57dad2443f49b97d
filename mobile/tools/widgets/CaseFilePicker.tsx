import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ComponentProps } from "react"
import { caseAddress } from "../../case-files/caseOfAnswer"
import { ThreadFileNavigatorPane } from "../../case-files/folders/ThreadFileNavigatorPane"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useCasesOf } from "../computers/useCasesOf"

interface CaseFilePickerProps {
  readonly environmentId: string
  readonly projectId: string
  readonly onPick: ComponentProps<typeof ThreadFileNavigatorPane>["onSelectFile"]
}

/** The folder of a case, to choose a file in it. */
export function CaseFilePicker({ environmentId, onPick, projectId }: CaseFilePickerProps) {
  const ofCase = useCasesOf(environmentId).find((entry) => entry.projectId === projectId)
  return (
    <ThreadFileNavigatorPane
      environmentId={EnvironmentId.make(environmentId)}
      cwd={caseAddress(projectId)}
      projectName={ofCase?.title ?? "案件"}
      onBack={useGoBack("tools")}
      onSelectFile={onPick}
    />
  )
}
