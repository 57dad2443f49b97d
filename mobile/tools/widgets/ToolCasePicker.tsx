import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { CasePickerProps } from "../../cases/picker/CasePicker"
import { CasePickerPage } from "../../cases/picker/CasePickerPage"
import { useCaseChoices } from "../../cases/picker/useCaseChoices"
import { useGoBack } from "../../theme/navigation/useGoBack"

interface ToolCasePickerProps extends Pick<CasePickerProps, "chosen" | "renderFoot" | "leadsOn" | "onPick"> {
  readonly environmentId: string
  readonly title: string
  /** What the case is chosen for. */
  readonly subtitle: string
}

/** A page to choose one of the cases of the computer that does the work. */
export function ToolCasePicker({ environmentId, ...page }: ToolCasePickerProps) {
  const goBack = useGoBack("tools")
  return (
    <CasePickerPage
      {...page}
      onBack={goBack}
      environmentId={EnvironmentId.make(environmentId)}
      choices={useCaseChoices(environmentId)}
      reason={{ detail: "这台电脑上还没有案件，请先在电脑上建一个案件。" }}
    />
  )
}
