import { View } from "react-native"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import type { AssistantCardViewModel } from "../../rules/cardView"

/** The files on which the card is based. */
export function CardSources({ sources }: Pick<AssistantCardViewModel, "sources">) {
  const palette = useStewardPalette()
  return (
    <View className="flex-row flex-wrap gap-1.5">
      {sources.map(({ label, typeTag }, place) => (
        <View
          key={place}
          className="max-w-full flex-row items-center gap-1.5"
          style={{
            paddingHorizontal: 8,
            paddingVertical: 3,
            borderRadius: VESKORA_RADIUS.md,
            borderWidth: 1,
            borderColor: palette.borderHairline
          }}
        >
          {typeTag !== null && (
            <StewardText size={11} weight="semibold" color="signal">
              {typeTag}
            </StewardText>
          )}
          <StewardText size={12} color="fgSecondary" style={{ flexShrink: 1 }}>
            {label}
          </StewardText>
        </View>
      ))}
    </View>
  )
}
