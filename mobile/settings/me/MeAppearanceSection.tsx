import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { THEME_MODE_CHOICES } from "../appearance/themeModes"
import { useFontSizeSlider } from "../slider/useFontSizeSlider"
import { useSettingsPages } from "../useSettingsPages"
import { MeChoiceRow } from "./MeChoiceRow"
import { MeFontSizeRow } from "./MeFontSizeRow"
import { MeFlatGroup, MeFlatRow } from "./MeRows"

export function MeAppearanceSection() {
  const openPage = useSettingsPages()
  const { isReady, setThemeMode, themeMode } = useAppearancePreferences()
  return (
    <>
      <SectionHeading className="mt-8" title="外观" />
      <MeFlatGroup>
        <MeChoiceRow
          icon="moon"
          title="主题"
          choices={THEME_MODE_CHOICES}
          chosen={themeMode}
          onChoose={setThemeMode}
          disabled={!isReady}
        />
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
