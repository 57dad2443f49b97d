import { View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../theme/appearance/fontScale"
import type { WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { StewardText } from "../look/StewardText"

/** The least width of the name, in letters. Where the day and hour leave less, the name stands below them. */
const LEAST_WIDTH = 6

/** Shows an event with the name of its case, because many cases have a "first hearing". */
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
