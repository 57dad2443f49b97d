import { View } from "react-native"
import { StewardText } from "../../look/StewardText"
import type { AssistantCardViewModel } from "../../rules/cardView"
import { CardPill } from "../parts/CardPill"

type Scope = "case" | "global"

const SCOPES: ReadonlyArray<readonly [Scope, string]> = [
  ["case", "仅这个案子"],
  ["global", "以后所有案子"]
]

interface ScopeSectionProps {
  readonly view: AssistantCardViewModel
  readonly scope: Scope
  readonly disabled: boolean
  readonly onChange: (scope: Scope) => void
}

/** How freely the steward will act, and where. */
export function ScopeSection({ disabled, onChange, scope, view }: ScopeSectionProps) {
  const { fromLabel, toLabel } = view.autonomyFlow!
  const offered = SCOPES.filter(([each]) => each === "global" || view.projectId !== null)
  return (
    <View className="gap-1">
      <StewardText size={14.5} color="fgSecondary">
        {`${fromLabel}  →  `}
        <StewardText size={14.5} weight="semibold">
          {toLabel}
        </StewardText>
      </StewardText>
      <View
        accessibilityRole="radiogroup"
        accessibilityLabel="适用范围"
        className="flex-row flex-wrap gap-x-2"
      >
        {offered.map(([each, label]) => (
          <CardPill
            key={each}
            isChoice
            label={label}
            filled={each === scope}
            disabled={disabled}
            onPress={() => onChange(each)}
          />
        ))}
      </View>
    </View>
  )
}
