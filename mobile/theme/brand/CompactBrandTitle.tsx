import { View } from "react-native"
import { AppText } from "../text/AppText"
import { OrvelWordmark } from "./OrvelWordmark"
import { StageBadge } from "./StageBadge"

/** Left margin of the brand, and of the connection status that can take its place, in points. */
export const brandTitleOffset = (): number => 0

/** The brand as the title of a page with conversations, low enough for a header. */
export function CompactBrandTitle({ allowFontScaling = true }: { readonly allowFontScaling?: boolean }) {
  return (
    <View
      accessible
      accessibilityRole="header"
      aria-level={1}
      accessibilityLabel="梧岚，会话"
      className="flex-row items-center gap-1.5"
      style={{ marginLeft: brandTitleOffset() }}
    >
      <OrvelWordmark height={15} colorClassName="accent-icon" />
      <AppText
        allowFontScaling={allowFontScaling}
        className="font-orvel-medium tracking-[-0.5px] text-foreground-muted"
        style={{ fontSize: 21 }}
      >
        梧岚
      </AppText>
      <StageBadge
        allowFontScaling={allowFontScaling}
        className="tracking-[0.9px]"
        style={{ fontSize: 9, lineHeight: 12 }}
      />
    </View>
  )
}
