import { type ComponentRef, useRef, useState } from "react"
import { ScrollView, View } from "react-native"
import { CardPill } from "../cards/parts/CardPill"

interface ChipRowProps<Value extends string> {
  readonly label: string
  readonly values: ReadonlyArray<Value>
  readonly labelOf?: (value: Value) => string
  readonly selected: Value
  /** How far the row extends into the margins on both sides, so that it scrolls up to the screen's edge. */
  readonly margin: number
  /** True to centre the row on a wide screen. */
  readonly isCentered?: boolean
  readonly onSelect: (value: Value) => void
}

/** A scrolling row of chips, of which one is chosen. It opens with that one in view, and then never scrolls by itself. */
export function ChipRow<Value extends string>(props: ChipRowProps<Value>) {
  const { isCentered = false, label, labelOf, margin, onSelect, selected, values } = props
  const row = useRef<ComponentRef<typeof ScrollView>>(null)
  const [first] = useState(selected)
  return (
    <ScrollView
      ref={row}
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
        <View
          key={value}
          {...(value === first && {
            onLayout: ({ nativeEvent: { layout } }) =>
              row.current?.scrollTo({ x: layout.x - margin, animated: false })
          })}
        >
          <CardPill
            isChoice
            filled={value === selected}
            label={labelOf?.(value) ?? value}
            onPress={() => onSelect(value)}
          />
        </View>
      ))}
    </ScrollView>
  )
}
