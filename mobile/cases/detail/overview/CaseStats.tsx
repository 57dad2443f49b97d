import { View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { FittingText } from "../../../theme/text/FittingText"
import type { CaseStatCell } from "../../rules/caseStats"

export function CaseStats({
  cells,
  compact
}: {
  readonly cells: ReadonlyArray<CaseStatCell>
  readonly compact: boolean
}) {
  if (cells.length === 0) return null
  return (
    <View className="mt-4 flex-row border-y border-border-subtle py-3">
      {cells.map(({ key, label, unit, value }, position) => (
        <View
          key={key}
          className={joinClasses(
            "min-w-0 flex-1 justify-between gap-0.5",
            position > 0 && "border-l border-border-subtle pl-3"
          )}
        >
          <AppText numberOfLines={2} className="text-xs text-foreground-muted">
            {label}
          </AppText>
          <FittingText
            numberOfLines={1}
            // The system's largest letters are twice the usual ones, and of a sum no digit may be cut.
            minimumFontScale={0.4}
            className={joinClasses("font-orvel-bold tabular-nums", compact ? "text-xl" : "text-2xl")}
          >
            {value}
            {unit !== "" && <AppText className="font-orvel-medium text-xs">{` ${unit}`}</AppText>}
          </FittingText>
        </View>
      ))}
    </View>
  )
}
