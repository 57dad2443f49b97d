import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { useFontSizeSlider } from "../slider/useFontSizeSlider"
import { useSettingsPages } from "../useSettingsPages"
import { MeFontSizeRow } from "./MeFontSizeRow"
import { MeFlatGroup, MeFlatRow } from "./MeRows"
import { MeThemeModeRow } from "./MeThemeModeRow"

export function MeAppearanceSection() {
  const openPage = useSettingsPages()
  const { isReady, setThemeMode, themeMode } = useAppearancePreferences()
  return (
    <>
      <SectionHeading className="mt-8" title="外观" />
      <MeFlatGroup>
        <MeThemeModeRow themeMode={themeMode} onSelect={setThemeMode} disabled={!isReady} />
        <MeFontSizeRow {...useFontSizeSlider()} />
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
