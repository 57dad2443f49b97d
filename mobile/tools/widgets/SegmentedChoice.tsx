import { Pressable, View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"

/** Lighter than the track in both appearances: no variable is. */
const RAISED = { light: "#ffffff", dark: "#4a4a47" } as const

interface SegmentedChoiceProps<Value> {
  /** What is chosen, for who does not see it. */
  readonly name: string
  readonly options: ReadonlyArray<{ readonly value: Value; readonly label: string }>
  readonly value: Value
  readonly onChange: (value: Value) => void
}

/** A few choices of equal weight on one track, of which one holds. */
export function SegmentedChoice<Value extends string>(props: SegmentedChoiceProps<Value>) {
  const { name, onChange, options, value: chosen } = props
  const { themeAppearance } = useAppearancePreferences()
  return (
    <View
      accessibilityRole="radiogroup"
      accessibilityLabel={name}
      className="flex-row rounded-full bg-subtle-strong p-1"
    >
      {options.map(({ label, value }) => (
        <Pressable
          key={value}
          accessibilityRole="radio"
          aria-checked={value === chosen}
          onPress={() => onChange(value)}
          className="min-h-11 flex-1 items-center justify-center rounded-full px-2 active:opacity-60"
          style={value === chosen && { backgroundColor: RAISED[themeAppearance] }}
        >
          <AppText
            className={joinClasses(
              "text-center text-sm",
              value === chosen ? "font-orvel-bold" : "text-foreground-muted"
            )}
          >
            {label}
          </AppText>
        </Pressable>
      ))}
    </View>
  )
}
