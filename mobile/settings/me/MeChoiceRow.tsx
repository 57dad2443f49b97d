import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"

/** A row with a few choices, all of which show. */
export function MeChoiceRow<Value extends string>({
  chosen,
  choices,
  disabled,
  icon,
  onChoose,
  title
}: {
  readonly icon: SymbolName
  readonly title: string
  readonly choices: ReadonlyArray<{ readonly value: Value; readonly label: string }>
  readonly chosen: Value
  readonly onChoose: (value: Value) => void
  readonly disabled: boolean
}) {
  return (
    <View
      className={joinClasses(
        // Large text takes the choices to a line of their own.
        "min-h-[50px] flex-row flex-wrap items-center gap-3 py-2",
        disabled && "opacity-45"
      )}
    >
      <View className="w-5 items-center">
        <SymbolView name={icon} size={20} tintColorClassName="accent-icon-muted" />
      </View>
      <AppText className="grow text-base">{title}</AppText>
      <View
        accessibilityRole="radiogroup"
        accessibilityLabel={title}
        className="flex-row rounded-full bg-subtle"
      >
        {choices.map(({ label, value }) => {
          const isChosen = value === chosen
          return (
            <Pressable
              key={value}
              accessibilityRole="radio"
              accessibilityLabel={`${title}：${label}`}
              aria-checked={isChosen}
              disabled={disabled}
              onPress={() => onChoose(value)}
              className={joinClasses(
                "min-h-11 min-w-11 items-center justify-center rounded-full px-3.5 active:opacity-70",
                isChosen && "bg-foreground"
              )}
            >
              <AppText
                className={joinClasses(
                  "text-sm",
                  isChosen ? "font-orvel-bold text-screen" : "font-orvel-medium text-foreground-muted"
                )}
              >
                {label}
              </AppText>
            </Pressable>
          )
        })}
      </View>
    </View>
  )
}
