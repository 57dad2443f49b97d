import { Pressable, View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import type { ThemeAppearance } from "../../theme/catalogue/theme"
import { getMobileThemePreviewColors, type MobileThemeId } from "../../theme/colours/themeChoice"
import { SvgPicture } from "../../theme/icons/SvgPicture"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"
import { themeOrb } from "./themeOrb"

const ORB_SIZE = 56

const EDGES = { light: "rgba(0, 0, 0, 0.1)", dark: "rgba(255, 255, 255, 0.14)" } as const

function PreviewOrb({
  appearance,
  themeId
}: {
  readonly appearance: ThemeAppearance
  readonly themeId: MobileThemeId
}) {
  const palette = useAppearancePreferences().systemColorPalettes?.[appearance]
  const colors =
    themeId === "material-you" && palette
      ? { canvas: palette.surface, accent: palette.primary, messageAction: palette.tertiary }
      : getMobileThemePreviewColors(themeId, appearance)
  return (
    <View
      className="overflow-hidden rounded-full border"
      style={{ width: ORB_SIZE, height: ORB_SIZE, borderColor: EDGES[appearance] }}
    >
      <SvgPicture svg={themeOrb(colors, appearance)} size={ORB_SIZE - 2} accessibilityLabel="" />
    </View>
  )
}

function AppearanceButton({
  appearance,
  disabled,
  isChosen,
  label,
  onPress,
  themeId
}: {
  readonly appearance: ThemeAppearance
  readonly disabled: boolean
  readonly isChosen: boolean
  readonly label: string
  readonly onPress: () => void
  readonly themeId: MobileThemeId
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${label}主题，仅${appearance === "light" ? "浅色" : "深色"}外观`}
      accessibilityHint="仅设置当前外观"
      {...chosenState(isChosen)}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "h-[66px] w-[66px] items-center justify-center rounded-full border-[3px] border-transparent active:scale-94",
        isChosen && "border-primary"
      )}
    >
      <PreviewOrb appearance={appearance} themeId={themeId} />
      {isChosen && (
        <View className="absolute -right-0.5 -bottom-0.5 h-5 w-5 items-center justify-center rounded-full border border-border bg-card">
          <SymbolView
            name={appearance === "light" ? "sun.max" : "moon"}
            size={12}
            tintColorClassName="accent-icon"
          />
        </View>
      )}
    </Pressable>
  )
}

/** A theme to choose. A press on one of the two pictures sets it for light or dark alone, a press beside them for both. */
export function ThemeCard({
  disabled,
  label,
  themeId
}: {
  readonly disabled: boolean
  readonly label: string
  readonly themeId: MobileThemeId
}) {
  const { setThemeIdForAppearance, setThemeIdForBothAppearances, themeIds } = useAppearancePreferences()
  const isChosen = (appearance: ThemeAppearance) => themeIds[appearance] === themeId
  return (
    <View className="min-w-36 flex-1 basis-[45%] items-center gap-2 rounded-[20px] bg-card px-3 pt-3">
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${label}主题`}
        accessibilityHint="同时设置浅色和深色外观"
        {...chosenState(isChosen("light") && isChosen("dark"))}
        disabled={disabled}
        onPress={() => setThemeIdForBothAppearances(themeId)}
        className="absolute inset-0 rounded-[20px] active:bg-subtle"
      />
      {/* Presses between the two pictures reach the card behind them. */}
      <View pointerEvents="box-none" className="flex-row gap-1">
        {(["light", "dark"] as const).map((appearance) => (
          <AppearanceButton
            key={appearance}
            appearance={appearance}
            themeId={themeId}
            label={label}
            isChosen={isChosen(appearance)}
            disabled={disabled}
            onPress={() => setThemeIdForAppearance(appearance, themeId)}
          />
        ))}
      </View>
      <View pointerEvents="none" className="min-h-11 justify-center">
        <AppText numberOfLines={1} className="text-center font-orvel-medium text-base">
          {label}
        </AppText>
      </View>
    </View>
  )
}
