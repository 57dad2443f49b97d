import { View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { MOBILE_THEME_OPTIONS } from "../../theme/colours/themeChoice"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { SettingsSection } from "../../theme/views/SettingsSection"
import { ThemedSwitch } from "../../theme/views/ThemedSwitch"
import { ModeCard } from "./ModeCard"
import { ThemeCard } from "./ThemeCard"
import { THEME_MODE_CHOICES } from "./themeModes"

function MaterialYouRow() {
  const { isReady, materialYouStyleLayoutEnabled, setMaterialYouStyleLayoutEnabled } =
    useAppearancePreferences()
  const label = "Material You 布局"
  return (
    <View className={joinClasses("flex-row items-center gap-4 p-4", !isReady && "opacity-45")}>
      <SymbolView name="square.grid.2x2" size={22} tintColorClassName="accent-icon" />
      <View className="min-w-0 flex-1 gap-0.5">
        <AppText className="text-lg">{label}</AppText>
        <AppText className="text-sm text-foreground-muted">
          使用 Material You 的界面背景、形状和组件样式。
        </AppText>
      </View>
      <ThemedSwitch
        accessibilityLabel={label}
        value={materialYouStyleLayoutEnabled}
        onValueChange={setMaterialYouStyleLayoutEnabled}
        disabled={!isReady}
      />
    </View>
  )
}

function SectionLabel({ text }: { readonly text: string }) {
  return (
    <AppText accessibilityRole="header" className="px-2 font-orvel-medium text-sm text-foreground-muted">
      {text}
    </AppText>
  )
}

/** How the app looks: its components, light or dark, and a theme for each. */
export function ThemeAppearanceSection() {
  const { isReady, setThemeMode, systemColorsAvailable, themeMode } = useAppearancePreferences()
  const themes = MOBILE_THEME_OPTIONS.filter(({ id }) => id !== "material-you" || systemColorsAvailable)
  return (
    <>
      <SettingsSection title="Android" card>
        <MaterialYouRow />
      </SettingsSection>
      <View className="gap-2">
        <SectionLabel text="配色方案" />
        <View accessibilityRole="radiogroup" accessibilityLabel="配色方案" className="flex-row gap-2">
          {THEME_MODE_CHOICES.map(({ label, mode }) => (
            <ModeCard
              key={mode}
              mode={mode}
              label={label}
              selected={mode === themeMode}
              disabled={!isReady}
              onPress={() => setThemeMode(mode)}
            />
          ))}
        </View>
      </View>
      <View className="gap-2">
        <SectionLabel text="主题" />
        <View className="flex-row flex-wrap gap-2">
          {themes.map(({ id, label }) => (
            <ThemeCard key={id} themeId={id} label={label} disabled={!isReady} />
          ))}
        </View>
      </View>
    </>
  )
}
