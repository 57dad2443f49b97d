import { View } from "react-native"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"

/** On which computer a case lies. It has a line of its own, and more where it needs them: nothing of it is cut. */
export function ComputerLine({ name }: { readonly name: string }) {
  return (
    <View className="flex-row items-center gap-1.5">
      <SymbolView name="desktopcomputer" size={13} tintColorClassName="accent-icon-muted" />
      <AppText className="min-w-0 shrink font-orvel-medium text-sm text-foreground-secondary">{name}</AppText>
    </View>
  )
}
