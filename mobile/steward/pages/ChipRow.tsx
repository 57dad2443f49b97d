import { ScrollView } from "react-native"
import { CardPill } from "../cards/parts/CardPill"

interface ChipRowProps<Value extends string> {
  readonly label: string
  readonly values: ReadonlyArray<Value>
  readonly labelOf?: (value: Value) => string
  readonly selected: Value
  /** How far it may scroll into the margins on both sides. */
  readonly margin: number
  /** In the middle of a wide screen. */
  readonly isCentered?: boolean
  readonly onSelect: (value: Value) => void
}

/** One of several, in a row that scrolls. */
export function ChipRow<Value extends string>(props: ChipRowProps<Value>) {
  const { isCentered = false, label, labelOf, margin, onSelect, selected, values } = props
  return (
    <ScrollView
      horizontal
      accessibilityRole="radiogroup"
      accessibilityLabel={label}
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0, marginHorizontal: -margin }}
      contentContainerStyle={[
        { gap: 8, paddingHorizontal: margin },
        isCentered && { flexGrow: 1, justifyContent: "center" }
      ]}
    >
      {values.map((value) => (
        <CardPill
          key={value}
          isChoice
          filled={value === selected}
          label={labelOf?.(value) ?? value}
          onPress={() => onSelect(value)}
        />
      ))}
    </ScrollView>
  )
}
