import { Pressable, View } from "react-native"
import { STEWARD_BUTTON } from "../../frame/mainTabs"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { GlassSurface } from "../../theme/glass/GlassSurface"

/** The steward's round button beside the tabs. */
export function StewardButton({ size, onPress }: { readonly size: number; readonly onPress: () => void }) {
  return (
    <GlassSurface style={{ width: size, height: size, borderRadius: size / 2 }}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={STEWARD_BUTTON.accessibilityLabel}
        testID="main-tab-steward"
        onPress={onPress}
        className="flex-1 items-center justify-center active:opacity-70"
      >
        <View
          className="items-center justify-center rounded-full bg-foreground"
          style={{ width: size * 0.74, height: size * 0.74 }}
        >
          <OrvelWordmark height={size * 0.4} colorClassName="accent-screen" />
        </View>
      </Pressable>
    </GlassSurface>
  )
}
