import { View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import type { WorkbenchDueLabel } from "../rules/tones"

/** Shows at the end of a row when the item is due. */
export function DuePill({ icon, isRed, text }: WorkbenchDueLabel) {
  return (
    <View
      className={joinClasses(
        "flex-row items-center gap-1 rounded-full px-2.5 py-1",
        isRed ? "bg-danger" : "bg-subtle"
      )}
    >
      {icon !== null && (
        <SymbolView
          name={icon}
          size={12}
          tintColorClassName={isRed ? "accent-danger-foreground" : "accent-icon-muted"}
        />
      )}
      <AppText
        numberOfLines={1}
        className={joinClasses("font-orvel-bold text-2xs tabular-nums", isRed && "text-danger-foreground")}
      >
        {text}
      </AppText>
    </View>
  )
}
