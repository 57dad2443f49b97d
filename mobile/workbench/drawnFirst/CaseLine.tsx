import { View } from "react-native"
import { caseKindBadge } from "../../docket/caseKindBadge"
import { KindBadge } from "../../docket/KindBadge"
import { RowText } from "../../theme/text/AppText"
import type { WorkbenchItem } from "../rules/workbenchItems"

/** The line below an item's title: its case, or other details. */
export function CaseLine({ item, text }: { readonly item: WorkbenchItem; readonly text: string }) {
  const badge = item.projectTitle === null ? null : caseKindBadge(item.projectTitle)
  if (text === "") return null
  return (
    <View className="flex-row items-center gap-1.5">
      {badge !== null && <KindBadge label={badge} />}
      <RowText
        // Often only the end of a case's name tells two cases apart. With a computer, several days or a courtroom in the line,
        // nothing is cut off.
        lines={2}
        {...((item.place ?? item.severalDays ?? item.location) !== null && { numberOfLines: undefined })}
        className="min-w-0 shrink text-xs text-foreground-muted"
      >
        {text}
      </RowText>
    </View>
  )
}
