import { useNavigation } from "@react-navigation/native"
import { Pressable } from "react-native"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { useFreshness } from "./useFreshness"

/** Says that the list is not up to date. Placed above the list and not in it, to stay visible while scrolling. */
export function FreshnessLine() {
  const navigation = useNavigation()
  const text = useFreshness()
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
