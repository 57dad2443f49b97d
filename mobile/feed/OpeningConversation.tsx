import { View } from "react-native"
import { SINGLE_COLUMN_MAX_WIDTH } from "../frame/workspace/contentGeometry"
import { useMarkdownBaseStyles } from "../markdown/text/look/textStyle"
import type { ShownFirst } from "../theme/navigation/shownFirst"
import { AppText } from "../theme/text/AppText"
import { OWN_BUBBLE, OWN_MESSAGE } from "../theme/views/conversation/ownBubble"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"

/** Where the first row of a conversation stands. */
const FIRST_ROW = { maxWidth: SINGLE_COLUMN_MAX_WIDTH, paddingHorizontal: 16, paddingTop: 22 }

/** Title and question of a conversation that has just begun, in their places, until all of it can be drawn. */
export function OpeningConversation({
  onBack,
  shownFirst: { said, title }
}: {
  readonly shownFirst: ShownFirst
  readonly onBack: () => void
}) {
  const { color, fontSize, lineHeight } = useMarkdownBaseStyles().user
  return (
    <View className="flex-1 bg-thread-canvas">
      <AndroidScreenHeader title={title} onBack={onBack} />
      <View className="w-full self-center" style={FIRST_ROW}>
        <View className={OWN_MESSAGE}>
          <View className={OWN_BUBBLE}>
            <AppText style={{ color, fontSize, lineHeight }}>{said}</AppText>
          </View>
        </View>
      </View>
    </View>
  )
}
