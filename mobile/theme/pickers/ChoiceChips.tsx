import { Pressable, View } from "react-native"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"

interface ChoiceChipsProps<Value> {
  /** For screen readers: what is being chosen. */
  readonly name: string
  readonly choices: ReadonlyArray<{
    readonly value: Value
    readonly label: string
    /** What a screen reader says, where the label alone would not be enough. */
    readonly spoken?: string
  }>
  readonly chosen: Value
  readonly onChoose: (value: Value) => void
}

/** A few short choices side by side, of which one holds. */
export function ChoiceChips<Value extends string>({
  choices,
  chosen,
  name,
  onChoose
}: ChoiceChipsProps<Value>) {
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel={name} className="flex-row flex-wrap gap-2">
      {choices.map(({ label, spoken, value }) => {
        const isChosen = value === chosen
        return (
          <Pressable
            key={value}
            accessibilityRole="radio"
            accessibilityLabel={spoken}
            aria-checked={isChosen}
            onPress={() => onChoose(value)}
            className={joinClasses(
              "min-h-11 min-w-11 items-center justify-center rounded-full bg-subtle px-4 active:opacity-70",
              isChosen && "bg-foreground"
            )}
          >
            <AppText className={joinClasses("font-orvel-medium text-sm", isChosen && "text-screen")}>
              {label}
            </AppText>
          </Pressable>
        )
      })}
    </View>
  )
}
