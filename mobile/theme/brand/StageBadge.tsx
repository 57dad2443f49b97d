import { View } from "react-native"
import { buildSetting } from "../../platform/device/buildSettings"
import { joinClasses } from "../joinClasses"
import { AppText, type AppTextProps } from "../text/AppText"
import { resolveMobileStageLabel } from "./stageLabel"

const STAGE_LABEL = resolveMobileStageLabel(buildSetting("appVariant"))

interface StageBadgeProps extends Omit<AppTextProps, "children"> {
  readonly label?: string | undefined
}

/** A badge that says how finished this build is, such as "Alpha". */
export function StageBadge({ className, label = STAGE_LABEL, ...text }: StageBadgeProps) {
  return (
    <View className="rounded-full bg-subtle px-2 py-1">
      <AppText
        {...text}
        className={joinClasses(
          "font-orvel-bold text-3xs tracking-[1.1px] text-foreground-muted uppercase",
          className
        )}
      >
        {label}
      </AppText>
    </View>
  )
}
