import { View } from "react-native"
import type { WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { StewardText } from "../look/StewardText"

/** Many cases have a first hearing: an event is known by its case. */
export function EventName({ item: { caseName, title } }: { readonly item: WorkbenchItem }) {
  return (
    <View className="min-w-0 flex-1">
      <StewardText size={14} numberOfLines={1}>
        {title}
      </StewardText>
      {caseName !== null && (
        <StewardText size={12.5} color="fgMuted" numberOfLines={1}>
          {caseName}
        </StewardText>
      )}
    </View>
  )
}
