import { useEffect, useState } from "react"
import { Image, View } from "react-native"
import Animated, {
  cancelAnimation,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming
} from "react-native-reanimated"
import { useIsStill } from "../../theme/useIsStill"
import { InkPicture, STEWARD_AVATAR_IN_BUTTON } from "./StewardButton"

/** The colour of the ring around the dot and the badge, which sets them off from the glass behind. */
export const stewardButtonRing = (dark: boolean): string =>
  dark ? "rgba(48,48,50,0.9)" : "rgba(255,255,255,0.78)"

const SMALL = 40

const dotOf = (size: number) => {
  if (size <= SMALL) return { size: 7, border: 1.5, edge: -1 }
  const border = 2.5
  return { size: Math.max(9, Math.round(size * 0.24)), border, edge: 1 - border }
}

const PULSE = { duration: 800, reduceMotion: ReduceMotion.Never }

/** Pulses while the steward is at work. */
function ActivityDot({ avatarSize, ring }: { readonly avatarSize: number; readonly ring: string }) {
  const opacity = useSharedValue(1)
  const isStill = useIsStill()
  useEffect(() => {
    if (isStill) return
    opacity.value = withRepeat(withTiming(0.35, PULSE), -1, true, undefined, ReduceMotion.Never)
    return () => {
      cancelAnimation(opacity)
      opacity.value = 1
    }
  }, [isStill, opacity])
  const pulsing = useAnimatedStyle(() => ({ opacity: opacity.value }))
  const { border, edge, size } = dotOf(avatarSize)
  const outer = size + 2 * border
  return (
    <Animated.View
      style={[
        {
          position: "absolute",
          right: edge,
          bottom: edge,
          width: outer,
          height: outer,
          borderRadius: outer / 2,
          borderWidth: border,
          borderColor: ring,
          backgroundColor: "#2563eb"
        },
        pulsing
      ]}
    />
  )
}

const HALO = { dark: "rgba(255,255,255,0.18)", light: "rgba(255,255,255,0.88)" }

interface StewardAvatarProps {
  readonly size: number
  /** Only a "data:" address is shown. Any other would tell its server about the phone. */
  readonly avatarUrl: string | null | undefined
  /** True while the steward is working. */
  readonly active: boolean
  /** The colour around the dot. */
  readonly ring: string
  readonly shadow?: "none"
  readonly halo?: boolean
  readonly dark?: boolean
}

/** The steward's round picture. */
export function StewardAvatar({
  active,
  avatarUrl,
  dark = false,
  halo = false,
  ring,
  shadow,
  size
}: StewardAvatarProps) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null)
  const boxShadow =
    size <= STEWARD_AVATAR_IN_BUTTON ? "0 1.5px 4px rgba(15,23,42,0.07)" : "0 5px 9px rgba(15,23,42,0.2)"
  return (
    <View style={{ width: size, height: size }}>
      <View style={[{ flex: 1, borderRadius: size / 2 }, shadow !== "none" && { boxShadow }]}>
        <View
          style={[
            { flex: 1, borderRadius: size / 2, overflow: "hidden" },
            halo && { borderWidth: 1.5, borderColor: dark ? HALO.dark : HALO.light }
          ]}
        >
          {avatarUrl?.startsWith("data:image/") && avatarUrl !== failedUrl ? (
            <Image
              source={{ uri: avatarUrl }}
              resizeMethod="resize"
              onError={() => setFailedUrl(avatarUrl)}
              style={{ width: "100%", height: "100%" }}
            />
          ) : (
            <InkPicture size={size} />
          )}
        </View>
      </View>
      {active && <ActivityDot avatarSize={size} ring={ring} />}
    </View>
  )
}
