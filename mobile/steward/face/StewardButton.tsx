import type { ReactElement } from "react"
import { Pressable, View } from "react-native"
import { stewardButtonLabel } from "../../frame/mainTabs"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { GlassSurface } from "../../theme/glass/GlassSurface"

/** The size of the picture inside a steward's button. */
export const STEWARD_AVATAR_IN_BUTTON = 46

/** The logo on ink, for a steward without a picture. */
export function InkPicture({ size }: { readonly size: number }) {
  const light = `circle ${size * 1.15}px at 32% 22%`
  return (
    <View
      className="flex-1 items-center justify-center"
      style={{ backgroundImage: `radial-gradient(${light}, #384560 0%, #1b2232 58%, #141923 100%)` }}
    >
      <OrvelWordmark height={Math.round(size * 0.52)} color="#ffffff" />
    </View>
  )
}

/** What a button shows of the steward to whom it leads. */
export interface StewardNews {
  /** How many cards wait for the lawyer. */
  readonly waiting: number
  readonly avatar: ReactElement
  /** Shows `waiting` as a number on a corner of its parent. */
  readonly badge: ReactElement
}

interface StewardButtonProps {
  readonly size: number
  readonly testID: string
  /** Undefined in the first frame after the app's start, which loads nothing about stewards. */
  readonly news: StewardNews | undefined
  readonly onPress: () => void
}

/** The round button that leads to the steward, with the steward's picture and how much waits there. */
export function StewardButton({ news, onPress, size, testID }: StewardButtonProps) {
  const margin = (size - STEWARD_AVATAR_IN_BUTTON) / 2
  return (
    <View style={{ width: size, height: size }}>
      <GlassSurface style={{ width: size, height: size, borderRadius: size / 2 }}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={stewardButtonLabel(news?.waiting)}
          testID={testID}
          onPress={onPress}
          className="flex-1 items-center justify-center active:opacity-70"
        >
          {news?.avatar ?? (
            <View
              className="overflow-hidden rounded-full"
              style={{ width: STEWARD_AVATAR_IN_BUTTON, height: STEWARD_AVATAR_IN_BUTTON }}
            >
              <InkPicture size={STEWARD_AVATAR_IN_BUTTON} />
            </View>
          )}
        </Pressable>
      </GlassSurface>
      {/* Outside the round glass, which would cut it off. */}
      {news && (
        <View pointerEvents="none" style={{ position: "absolute", inset: margin }}>
          {news.badge}
        </View>
      )}
    </View>
  )
}
