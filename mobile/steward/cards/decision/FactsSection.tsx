import { View } from "react-native"
import { StewardText } from "../../look/StewardText"
import { toggled } from "../../rules/cardChoices"
import type { CardDetails } from "../../rules/cardView"
import { withWholeNumbers } from "../../rules/wholeNumbers"
import { QuoteBox } from "../parts/QuoteBox"
import { TickRow } from "./TickRow"

interface FactsSectionProps {
  readonly facts: CardDetails["facts"]
  readonly accepted: ReadonlyArray<number>
  readonly disabled: boolean
  readonly onChange: (accepted: ReadonlyArray<number>) => void
}

/** Facts that the steward has found in a document. The lawyer ticks those to add to the case. */
export function FactsSection({ accepted, disabled, facts, onChange }: FactsSectionProps) {
  return (
    <QuoteBox>
      <View className="-my-1.5">
        {facts.map(({ label, value }, place) => (
          <TickRow
            key={place}
            label={`${label}：${value}`}
            checked={accepted.includes(place)}
            disabled={disabled}
            onPress={() => onChange(toggled(accepted, place))}
          >
            <View className="min-w-0 flex-1 flex-row flex-wrap items-baseline justify-between gap-x-3">
              <StewardText size={13.5} color="fgSecondary">
                {label}
              </StewardText>
              {/* The value stands at the right, or below the label if there is no room beside it. */}
              <StewardText size={14.5} weight="semibold" tabular style={{ flexShrink: 1 }}>
                {withWholeNumbers(value)}
              </StewardText>
            </View>
          </TickRow>
        ))}
      </View>
    </QuoteBox>
  )
}
