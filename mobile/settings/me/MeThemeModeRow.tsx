import { Pressable, View } from "react-native"
import type { MobileThemeMode } from "../../theme/colours/themeChoice"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { THEME_MODE_CHOICES } from "../appearance/themeModes"

export function MeThemeModeRow({
  disabled,
  onSelect,
  themeMode
}: {
  readonly themeMode: MobileThemeMode
  readonly onSelect: (mode: MobileThemeMode) => void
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
        <SymbolView name="moon" size={20} tintColorClassName="accent-icon-muted" />
      </View>
      <AppText className="grow text-base">主题</AppText>
      <View
        accessibilityRole="radiogroup"
        accessibilityLabel="主题"
        className="flex-row rounded-full bg-subtle"
      >
        {THEME_MODE_CHOICES.map(({ label, mode }) => {
          const isChosen = mode === themeMode
          return (
            <Pressable
              key={mode}
              accessibilityRole="radio"
              accessibilityLabel={`主题：${label}`}
              aria-checked={isChosen}
              disabled={disabled}
              onPress={() => onSelect(mode)}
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
