import { Pressable, useWindowDimensions, View } from "react-native"
import { SINGLE_COLUMN_MAX_WIDTH } from "../../../frame/workspace/contentGeometry"
import { GlassSurface } from "../../../theme/glass/GlassSurface"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"

/** Leaves room for a button of the header on each side. */
const chatTitlePillWidth = (windowWidth: number): number =>
  Math.max(120, Math.min(windowWidth - 144, SINGLE_COLUMN_MAX_WIDTH - 112))

interface ChatTitlePillProps {
  readonly title: string
  readonly onPress: () => void
}

/** The title of a conversation in a header that floats over it. A press lets the user change the title. */
export function ChatTitlePill({ onPress, title }: ChatTitlePillProps) {
  const width = chatTitlePillWidth(useWindowDimensions().width)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={title}
      accessibilityHint="重命名会话"
      onPress={onPress}
      className="active:opacity-70"
    >
      <GlassSurface
        className="flex-row items-center justify-center gap-1.5 px-4"
        style={{ width, height: 44, borderRadius: 22 }}
      >
        <AppText numberOfLines={1} className="shrink font-orvel-bold text-sm">
          {title}
        </AppText>
        {/* In a browser, the icon needs a view of its own to be drawn above the glass. */}
        <View>
          <SymbolView name="chevron.down" size={12} tintColorClassName="accent-icon-muted" />
        </View>
      </GlassSurface>
    </Pressable>
  )
}
