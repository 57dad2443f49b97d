import { View } from "react-native"
import { AppText } from "../theme/text/AppText"

/** The kind of a case, before its name. Hidden from screen readers, which say the name. */
export function KindBadge({ label }: { readonly label: string }) {
  return (
    <View
      accessibilityElementsHidden
      importantForAccessibility="no-hide-descendants"
      aria-hidden
      className="h-[18px] w-[18px] items-center justify-center rounded-[5px] bg-subtle-strong"
    >
      <AppText allowFontScaling={false} className="text-[11px] leading-[14px] text-foreground-secondary">
        {label}
      </AppText>
    </View>
  )
}
