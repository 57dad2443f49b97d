import { Pressable, View } from "react-native"
import { useAppearancePreferences, useUniwindTheme } from "../appearance/appearance"
import { themeColorWithAlpha } from "../colours/nativeColor"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"

/** The background of the chosen segment. It is lighter than the track both in light and in dark, which no variable is. */
const useRaisedColor = (): string => {
  const { themeAppearance } = useAppearancePreferences()
  const { "--color-foreground": text } = useUniwindTheme()
  return themeAppearance === "dark" ? themeColorWithAlpha(text, 0.15) : "#ffffff"
}

interface SegmentsProps<Value> {
  readonly options: ReadonlyArray<{
    readonly value: Value
    readonly label: string
    /** How many entries the segment shows. Left out while that is not known. */
    readonly count?: number | undefined
  }>
  readonly value: Value
  readonly onChange: (value: Value) => void
  /** For screen readers: what is being chosen. Without it, the segments are the tabs of a page. */
  readonly name?: string
  /** True if long labels get more room than short ones. */
  readonly isUneven?: boolean
  readonly className?: string
}

/** A few choices of equal weight on one track, of which one is chosen. */
export function SegmentedChoice<Value extends string>(props: SegmentsProps<Value>) {
  const { className, isUneven = false, name, onChange, options, value: chosen } = props
  const raised = useRaisedColor()
  const isChoice = name !== undefined
  return (
    <View
      accessibilityRole={isChoice ? "radiogroup" : "tablist"}
      accessibilityLabel={name}
      className={joinClasses("flex-row rounded-full bg-subtle p-1", className)}
    >
      {options.map(({ count, label, value }) => {
        const isChosen = value === chosen
        return (
          <Pressable
            key={value}
            accessibilityRole={isChoice ? "radio" : "tab"}
            accessibilityLabel={count === undefined ? label : `${label} ${count}`}
            {...(isChoice ? { "aria-checked": isChosen } : { "aria-selected": isChosen })}
            onPress={() => onChange(value)}
            className={joinClasses(
              "min-h-11 min-w-0 flex-row items-center justify-center gap-1.5 rounded-full px-1 active:opacity-60",
              isUneven ? "flex-auto" : "flex-1"
            )}
            style={isChosen && { backgroundColor: raised }}
          >
            <AppText
              numberOfLines={1}
              className={joinClasses(
                "shrink text-sm",
                isChosen ? "font-orvel-bold" : "font-orvel-medium text-foreground-muted"
              )}
            >
              {label}
            </AppText>
            {count !== undefined && (
              <AppText
                className={joinClasses(
                  "text-sm tabular-nums",
                  isChosen ? "text-foreground-secondary" : "text-foreground-muted"
                )}
              >
                {count}
              </AppText>
            )}
          </Pressable>
        )
      })}
    </View>
  )
}
