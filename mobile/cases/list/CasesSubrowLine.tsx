import { View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"
import { RowText } from "../../theme/text/AppText"
import type { CasesSubrow } from "../rules/casesSubrow"

export function CasesSubrowLine({ online, text }: CasesSubrow) {
  return (
    <View className="flex-row items-center gap-2 px-4 py-1">
      <View
        className={joinClasses(
          "h-1.5 w-1.5 rounded-full",
          online ? "bg-foreground" : "bg-foreground-tertiary"
        )}
      />
      <RowText className="min-w-0 shrink text-sm text-foreground-muted">{text}</RowText>
    </View>
  )
}
