import { useAppearancePreferences } from "../../theme/appearance"
import { BASE_FONT_SIZE_STEP, MAX_BASE_FONT_SIZE, MIN_BASE_FONT_SIZE } from "../../theme/fontScale"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { useSettingsPages } from "../useSettingsPages"
import { MeFontSizeRow } from "./MeFontSizeRow"
import { MeFlatGroup, MeFlatRow } from "./MeRows"
import { MeThemeModeRow } from "./MeThemeModeRow"

export function MeAppearanceSection() {
  const openPage = useSettingsPages()
  const { appearance, isReady, setBaseFontSize, setThemeMode, themeMode } = useAppearancePreferences()
  return (
    <>
      <SectionHeading className="mt-8" title="外观" />
      <MeFlatGroup>
        <MeThemeModeRow themeMode={themeMode} onSelect={setThemeMode} disabled={!isReady} />
        <MeFontSizeRow
          min={MIN_BASE_FONT_SIZE}
          max={MAX_BASE_FONT_SIZE}
          step={BASE_FONT_SIZE_STEP}
          value={appearance.baseFontSize}
          onChange={setBaseFontSize}
          disabled={!isReady}
        />
        <MeFlatRow
          icon="paintbrush"
          title="更多外观设置"
          showChevron
          onPress={() => openPage("SettingsAppearance")}
        />
      </MeFlatGroup>
    </>
  )
}
