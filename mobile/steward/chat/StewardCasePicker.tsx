import { CapturePickCase } from "../../capture/cases/CapturePickCase"
import { useCaptureCaseChoices } from "../../capture/cases/useCaptureCaseChoices"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import type { CaseSelection } from "../rules/cardChoices"

interface StewardCasePickerProps {
  /** Whose cases. */
  readonly environmentId: string
  readonly selected: CaseSelection | null
  readonly onPick: (selection: CaseSelection) => void
  readonly onClose: () => void
}

function Cases({ environmentId, onClose, onPick, selected }: StewardCasePickerProps) {
  return (
    <CapturePickCase
      choices={useCaptureCaseChoices()}
      environmentId={environmentId}
      selected={selected && { environmentId, projectId: selected.projectId }}
      onPick={(choice) => {
        if (choice) onPick({ projectId: choice.projectId, title: choice.title })
        onClose()
      }}
    />
  )
}

/** To which case something belongs, where it is none of those that the steward thinks of. */
export function StewardCasePicker(props: StewardCasePickerProps) {
  return (
    <ComposerBottomSheet visible title="归到哪个案子" onClose={props.onClose}>
      <Cases {...props} />
    </ComposerBottomSheet>
  )
}
