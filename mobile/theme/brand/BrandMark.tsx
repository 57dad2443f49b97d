import { View } from "react-native"
import { AppText } from "../text/AppText"
import { OrvelWordmark } from "./OrvelWordmark"
import { StageBadge } from "./StageBadge"

/** Logo, name and how finished this build is. */
export function BrandMark({
  compact = false,
  stageLabel
}: {
  readonly compact?: boolean | undefined
  readonly stageLabel?: string | undefined
}) {
  return (
    <View className="flex-row items-center gap-3">
      <OrvelWordmark height={compact ? 32 : 44} colorClassName="accent-icon" />
      <View className="shrink gap-1">
        <View className="flex-row items-center gap-2">
          <AppText className="font-orvel-bold text-lg tracking-[-0.4px]">梧岚</AppText>
          <StageBadge label={stageLabel} />
        </View>
        {compact ? null : (
          <AppText className="font-orvel-medium text-xs text-foreground-muted">
            你的法律 AI 工作台，随身遥控
          </AppText>
        )}
      </View>
    </View>
  )
}
