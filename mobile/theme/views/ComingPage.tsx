import { View } from "react-native"
import { SymbolView } from "../icons/SymbolView"
import type { SymbolName } from "../icons/symbolIcons"
import { AppText } from "../text/AppText"
import { Button } from "./Button"

/** Stands where something will be, in one way for all. */
export function ComingPage({
  action,
  icon = "hourglass",
  text = "这个功能会在之后的版本中提供。",
  title = "还没有开放"
}: {
  readonly icon?: SymbolName
  readonly title?: string
  readonly text?: string
  /** Where to go instead. */
  readonly action?: { readonly label: string; readonly onPress: () => void }
}) {
  return (
    <View className="w-full max-w-[360px] items-center gap-2 self-center px-6 py-16">
      <View className="mb-3 h-20 w-20 items-center justify-center rounded-[28px] border-continuous bg-card">
        <SymbolView name={icon} size={34} tintColorClassName="accent-icon-muted" />
      </View>
      <AppText accessibilityRole="header" className="text-center font-orvel-bold text-xl">
        {title}
      </AppText>
      <AppText className="text-center text-base leading-normal text-foreground-muted">{text}</AppText>
      {action && <Button className="mt-4" {...action} />}
    </View>
  )
}
