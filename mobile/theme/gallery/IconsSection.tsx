import { View } from "react-native"
import { useUniwindTheme } from "../appearance/appearance"
import { LineIcon } from "../icons/LineIcon"
import { LINE_ICON_BODIES, type LineIconName } from "../icons/lineIconBodies"
import { AppText } from "../text/AppText"

const NAMES = Object.keys(LINE_ICON_BODIES) as ReadonlyArray<LineIconName>

export function IconsSection() {
  const color = useUniwindTheme()["--color-icon"]
  return (
    <View className="flex-row flex-wrap gap-y-3">
      {NAMES.map((name) => (
        <View key={name} className="w-24 items-center gap-1 px-1">
          <LineIcon name={name} size={24} color={color} />
          <AppText className="w-full text-center text-3xs text-foreground-muted">{name}</AppText>
        </View>
      ))}
    </View>
  )
}
