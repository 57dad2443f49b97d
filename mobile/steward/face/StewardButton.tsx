import { Pressable, View } from "react-native"
import { stewardButtonLabel } from "../../frame/mainTabs"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import type { StewardNews } from "./useStewardNews"

interface StewardButtonProps {
  readonly size: number
  readonly testID: string
  /** The app's first picture has none yet. */
  readonly news: StewardNews | undefined
  readonly onPress: () => void
}

/** The round button that leads to the steward, with the steward's picture and how much waits there. */
export function StewardButton({ news, onPress, size, testID }: StewardButtonProps) {
  return (
    <GlassSurface style={{ width: size, height: size, borderRadius: size / 2 }}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={stewardButtonLabel(news?.waiting)}
        testID={testID}
        onPress={onPress}
        className="flex-1 items-center justify-center active:opacity-70"
      >
        {news ? (
          <View>
            {news.avatar}
            {news.badge}
          </View>
        ) : (
          <View
            className="items-center justify-center rounded-full bg-foreground"
            style={{ width: size * 0.74, height: size * 0.74 }}
          >
            <OrvelWordmark height={size * 0.4} colorClassName="accent-screen" />
          </View>
        )}
      </Pressable>
    </GlassSurface>
  )
}
