import { View } from "react-native"
import { StewardText } from "../../look/StewardText"
import { toggled } from "../../rules/cardChoices"
import type { AssistantCardViewModel } from "../../rules/cardView"
import { joined } from "../../rules/payload"
import { FoldedText } from "../parts/FoldedText"
import { CasePills, type CasePillsProps } from "./CasePills"
import { TickRow } from "./TickRow"

interface TriageSectionProps extends Omit<CasePillsProps, "candidates"> {
  readonly view: AssistantCardViewModel
  readonly actions: ReadonlyArray<number>
  readonly onChange: (actions: ReadonlyArray<number>) => void
}

/** New papers: what they are, which case they belong to, and what the steward proposes to do with them. */
export function TriageSection({ actions, onChange, view, ...pills }: TriageSectionProps) {
  const { actions: steps, candidates, docKindLabel, fileName, summary } = view.triage!
  const about = joined([docKindLabel, view.title.includes(fileName) ? null : fileName])
  const isSaidBelow = steps.some(({ detail }) => detail !== null && summary?.includes(detail))
  return (
    <View className="gap-2">
      {about !== "" && (
        <StewardText size={13} color="fgSecondary">
          {about}
        </StewardText>
      )}
      {summary !== null && !isSaidBelow && <FoldedText size={14} lines={3} text={summary} />}
      <CasePills {...pills} candidates={candidates} />
      <View>
        {steps.map(({ detail, label }, place) => (
          <TickRow
            key={place}
            label={joined([label, detail], "：")}
            checked={actions.includes(place)}
            disabled={pills.disabled}
            onPress={() => onChange(toggled(actions, place))}
          >
            <View className="min-w-0 flex-1">
              <StewardText size={14.5} weight="medium">
                {label}
              </StewardText>
              {detail !== null && (
                <StewardText size={13} color="fgSecondary">
                  {detail}
                </StewardText>
              )}
            </View>
          </TickRow>
        ))}
      </View>
    </View>
  )
}
