import { useAtomValue } from "@effect/atom-react/Hooks"
import { View } from "react-native"
import { computerNamesAtom } from "../connection/computers/environments"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"

/**
 * On which computer a case lies, or in which of its folders. It has a line of its own, and more where it needs them: nothing
 * of it is cut.
 */
export function ComputerLine({ name }: { readonly name: string }) {
  const isComputer = useAtomValue(computerNamesAtom, (names) =>
    [...names.values()].some((computer) => name.startsWith(computer))
  )
  return (
    <View className="flex-row items-center gap-1.5">
      <SymbolView
        name={isComputer ? "desktopcomputer" : "folder"}
        size={13}
        tintColorClassName="accent-icon-muted"
      />
      <AppText className="min-w-0 shrink font-orvel-medium text-sm text-foreground-secondary">{name}</AppText>
    </View>
  )
}
