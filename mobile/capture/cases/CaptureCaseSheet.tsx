import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { CasePickerProps } from "../../cases/picker/CasePicker"
import { CasePickerSheet } from "../../cases/picker/CasePickerSheet"
import { useCaptureCaseChoices } from "./useCaptureCaseChoices"

interface CaptureCaseSheetProps extends Pick<CasePickerProps, "chosen" | "noCase" | "onPick"> {
  /** If set, only this computer's cases are offered. */
  readonly environmentId?: string | null | undefined
  readonly onClose: () => void
}

/** Lets the lawyer choose the case in which something is filed. */
export function CaptureCaseSheet({ environmentId = null, ...picker }: CaptureCaseSheetProps) {
  const choices = useCaptureCaseChoices()
  return (
    <CasePickerSheet
      {...picker}
      title="存到哪个案子"
      environmentId={environmentId === null ? null : EnvironmentId.make(environmentId)}
      choices={choices.filter((each) => environmentId === null || each.environmentId === environmentId)}
      reason={{ detail: "连着的电脑上还没有在办的案子" }}
    />
  )
}
