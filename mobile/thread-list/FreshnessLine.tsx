import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { Pressable } from "react-native"
import { useWorkspaceState } from "../connection/computers/environments"
import { environmentShellSummaryAtom } from "../connection/environmentShells"
import { latestContactAtom } from "../connection/lastContact"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { useNow } from "../theme/useNow"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { freshnessText } from "./freshnessText"

/** Stands above the list, not in it: whoever has scrolled down is not to take old for new either. */
export function FreshnessLine() {
  const navigation = useNavigation()
  const text = freshnessText(
    useAtomValue(environmentShellSummaryAtom),
    useWorkspaceState().state,
    useAtomValue(latestContactAtom),
    useNow()
  )
  return (
    text && (
      <AfterAMoment>
        <Pressable
          accessibilityRole="button"
          accessibilityHint="打开电脑"
          onPress={() => navigation.navigate("Connections")}
          className="min-h-11 flex-row items-center gap-2 px-4 py-1 active:opacity-70"
        >
          <AppText className="shrink text-sm text-foreground-muted">{text}</AppText>
          <SymbolView name="chevron.right" size={12} tintColorClassName="accent-icon-muted" />
        </Pressable>
      </AfterAMoment>
    )
  )
}
