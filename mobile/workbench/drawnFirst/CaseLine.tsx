import { View } from "react-native"
import { caseKindBadge } from "../../docket/caseKindBadge"
import { KindBadge } from "../../docket/KindBadge"
import { RowText } from "../../theme/text/AppText"
import type { WorkbenchItem } from "../rules/workbenchItems"

/** Under an item: the case that it belongs to, or what else is known of it. */
export function CaseLine({ item, text }: { readonly item: WorkbenchItem; readonly text: string }) {
  const badge = item.projectTitle === null ? null : caseKindBadge(item.projectTitle)
  if (text === "") return null
  return (
    <View className="flex-row items-center gap-1.5">
      {badge !== null && <KindBadge label={badge} />}
      <RowText
        // Beside its computer, its days or its courtroom, nothing of a case is cut: often only the end tells one from the next.
        {...((item.place ?? item.severalDays ?? item.location) !== null && { numberOfLines: undefined })}
        className="min-w-0 shrink text-xs text-foreground-muted"
      >
        {text}
      </RowText>
    </View>
  )
}
