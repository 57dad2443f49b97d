import { View } from "react-native"
import { useCaseTitleNow } from "../../../connection/environmentProjects"
import type { CaseSelection } from "../../rules/cardChoices"
import type { CaseCandidate } from "../../rules/cardView"
import { joined } from "../../rules/payload"
import { CardPill } from "../parts/CardPill"

export interface CasePillsProps {
  readonly environmentId: string
  readonly candidates: ReadonlyArray<CaseCandidate>
  readonly chosen: string | null
  readonly selection: CaseSelection | null
  readonly disabled: boolean
  readonly onSelect: (selection: CaseSelection) => void
  /** Opens the list of all cases. */
  readonly onPick: () => void
}

/** Lets the lawyer choose the case that something belongs to: one that the steward proposes, or any other. */
export function CasePills(props: CasePillsProps) {
  const { candidates, chosen, disabled, environmentId, onPick, onSelect, selection } = props
  // Another case may have got the same name since it was chosen.
  const selected = useCaseTitleNow(selection && { environmentId, ...selection })
  const isElsewhere =
    selection !== null && !candidates.some(({ projectId }) => projectId === selection.projectId)
  const isOneOfTwo = (title: string) => candidates.filter((each) => each.title === title).length > 1
  const pickLabel = candidates.length > 0 ? "别的案子…" : "选个案子…"
  return (
    <View
      accessibilityRole="radiogroup"
      accessibilityLabel="归属案子"
      className="flex-row flex-wrap gap-x-2 -my-1"
    >
      {candidates.map(({ projectId, reason, title }, place) => (
        <CardPill
          key={place}
          isChoice
          label={isOneOfTwo(title) ? joined([title, reason]) : title}
          hint={reason}
          filled={chosen === projectId}
          disabled={disabled}
          onPress={() => onSelect({ projectId, title })}
        />
      ))}
      <CardPill
        label={isElsewhere ? `已选：${selected}` : pickLabel}
        filled={isElsewhere}
        disabled={disabled}
        onPress={onPick}
      />
    </View>
  )
}
