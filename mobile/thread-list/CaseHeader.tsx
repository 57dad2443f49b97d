import { View } from "react-native"
import type { TabEnvironment } from "../connection/computers/tabEnvironments"
import { AppText } from "../theme/text/AppText"

/**
 * Its cases are shown as they were. A computer that is only just being connected is not away; that the phone itself is
 * offline stands above the list once for all.
 */
const isAway = ({ connectionState }: TabEnvironment) =>
  connectionState === "reconnecting" || connectionState === "error"

export function CaseHeader({
  title,
  computer
}: {
  readonly title: string
  readonly computer: TabEnvironment | undefined
}) {
  return (
    <View className="px-4 pb-1 pt-5">
      <AppText accessibilityRole="header" numberOfLines={1} className="font-orvel-bold text-sm">
        {title}
      </AppText>
      {computer && (
        <AppText numberOfLines={1} className="text-xs text-foreground-muted">
          {isAway(computer) ? `未连接 · ${computer.label}` : computer.label}
        </AppText>
      )}
    </View>
  )
}
