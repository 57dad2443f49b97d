import { View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../theme/appearance/fontScale"
import type { WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { StewardText } from "../look/StewardText"

/** In letters. Where large ones leave less beside the day and hour, the name stands below. */
const LEAST_WIDTH = 6

/** Many cases have a first hearing: an event is known by its case. */
export function EventName({ item: { caseName, title } }: { readonly item: WorkbenchItem }) {
  const { letterSize } = useAppearancePreferences()
  const numberOfLines = letterSize > DEFAULT_BASE_FONT_SIZE ? 3 : 1
  return (
    <View className="flex-1" style={{ minWidth: letterSize * LEAST_WIDTH }}>
      <StewardText size={14} numberOfLines={numberOfLines}>
        {title}
      </StewardText>
      {caseName !== null && (
        <StewardText size={12.5} color="fgMuted" numberOfLines={numberOfLines}>
          {caseName}
        </StewardText>
      )}
    </View>
  )
}
