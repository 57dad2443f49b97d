import { View } from "react-native"
import { StewardText } from "../look/StewardText"

export function StatItem({ label, value }: { readonly label: string; readonly value: number }) {
  return (
    <View className="flex-1 items-center gap-0.5">
      <StewardText size={22} weight="semibold" tabular>
        {value}
      </StewardText>
      <StewardText size={12.5} color="fgMuted" numberOfLines={1}>
        {label}
      </StewardText>
    </View>
  )
}
