import { View } from "react-native"
import type { SymbolName } from "../../icons/symbolIcons"
import { SymbolView } from "../../icons/SymbolView"
import { joinClasses } from "../../joinClasses"
import { AppText } from "../../text/AppText"
import { ROW_LINE } from "./RowGroup"

/** The classes of a row in a group, also for rows with other content than a label and a value. */
export const ROW = `min-h-14 flex-row items-center gap-3 px-4 py-2 ${ROW_LINE}`

export interface RowLabelProps {
  readonly icon?: SymbolName | undefined
  readonly label: string
  readonly description?: string | undefined
}

/** The label of a row. It leaves room for what stands beside it. */
export function RowLabel({
  description,
  icon,
  isAlone = false,
  label
}: RowLabelProps & { readonly isAlone?: boolean }) {
  return (
    <>
      {icon !== undefined && (
        <View className="mr-1">
          <SymbolView name={icon} size={22} tintColorClassName="accent-icon" />
        </View>
      )}
      <View className={joinClasses("gap-0.5 py-2", isAlone ? "min-w-0 flex-1" : "max-w-[62%] shrink")}>
        <AppText numberOfLines={3} className="text-base">
          {label}
        </AppText>
        {description ? <AppText className="text-sm text-foreground-muted">{description}</AppText> : null}
      </View>
    </>
  )
}
