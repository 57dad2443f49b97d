import { useAtomValue } from "@effect/atom-react/Hooks"
import { View } from "react-native"
import { computerNamesAtom } from "../connection/computers/environments"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"

/**
 * The computer or folder that tells a case from others of the same name. A long one wraps to more lines and is never cut.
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
