import { View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { MOBILE_THEME_OPTIONS } from "../../theme/colours/themeChoice"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { SwitchRow } from "../../theme/views/rows/SwitchRow"
import { SectionLabel } from "../../theme/views/SectionLabel"
import { ModeCard } from "./ModeCard"
import { ThemeCard } from "./ThemeCard"
import { THEME_MODE_CHOICES } from "./themeModes"

function MaterialYouRow() {
  const { isReady, materialYouStyleLayoutEnabled, setMaterialYouStyleLayoutEnabled } =
    useAppearancePreferences()
  return (
    <SwitchRow
      icon="square.grid.2x2"
      label="Material You 布局"
      description="使用 Material You 的界面背景、形状和组件样式。"
      disabled={!isReady}
      value={materialYouStyleLayoutEnabled}
      onValueChange={setMaterialYouStyleLayoutEnabled}
    />
  )
}

/** How the app looks: its components, light or dark, and a theme for each. */
export function ThemeAppearanceSection() {
  const { isReady, setThemeMode, systemColorsAvailable, themeMode } = useAppearancePreferences()
  const themes = MOBILE_THEME_OPTIONS.filter(({ id }) => id !== "material-you" || systemColorsAvailable)
  return (
    <>
      <RowGroup title="Android">
        <MaterialYouRow />
      </RowGroup>
      <View className="gap-2">
        <SectionLabel title="配色方案" />
        <View accessibilityRole="radiogroup" accessibilityLabel="配色方案" className="flex-row gap-2">
          {THEME_MODE_CHOICES.map(({ label, value }) => (
            <ModeCard
              key={value}
              mode={value}
              label={label}
              selected={value === themeMode}
              disabled={!isReady}
              onPress={() => setThemeMode(value)}
            />
          ))}
        </View>
      </View>
      <View className="gap-2">
        <SectionLabel title="主题" />
        <View className="flex-row flex-wrap gap-2">
          {themes.map(({ id, label }) => (
            <ThemeCard key={id} themeId={id} label={label} disabled={!isReady} />
          ))}
        </View>
      </View>
    </>
  )
}
