import { useState } from "react"
import { View } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import type { CardDetails } from "../../rules/cardView"
import { CardDisclosure } from "../parts/CardDisclosure"

const FIRST_HITS = 3

/** Parties of a new case with whom the office may have a conflict of interest. */
export function ConflictHits({ hits }: { readonly hits: CardDetails["conflictHits"] }) {
  const palette = useStewardPalette()
  const [isOpen, setIsOpen] = useState(false)
  const more = hits.length - FIRST_HITS
  return (
    <View
      style={{
        paddingHorizontal: 12,
        paddingVertical: 10,
        gap: 6,
        borderRadius: VESKORA_RADIUS.xl,
        backgroundColor: palette.dangerSoft
      }}
    >
      <View className="flex-row items-center gap-2">
        <SymbolView name="exclamationmark.triangle" size={15} tintColor={palette.danger} />
        <StewardText size={13.5} weight="semibold" color="danger" style={{ flex: 1 }}>
          检出 {hits.length} 处潜在利益冲突，请核实
        </StewardText>
      </View>
      {(isOpen ? hits : hits.slice(0, FIRST_HITS)).map(({ name, role }, place) => (
        <StewardText key={place} size={13.5}>
          <StewardText size={13.5} weight="semibold">
            {name}
          </StewardText>
          {` · ${role}`}
        </StewardText>
      ))}
      {more > 0 && (
        <CardDisclosure
          label={isOpen ? "收起" : `展开其余 ${more} 处`}
          isOpen={isOpen}
          onPress={() => setIsOpen(!isOpen)}
        />
      )}
    </View>
  )
}
