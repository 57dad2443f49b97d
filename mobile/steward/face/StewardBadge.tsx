import { View } from "react-native"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { AppText } from "../../theme/text/AppText"
import { stewardButtonRing } from "./StewardAvatar"

const MOST_SHOWN = 99

interface StewardBadgeProps {
  readonly count: number
  /** `top` and `right` are the badge's distances from the edges of its parent, in points. */
  readonly top?: number
  readonly right?: number
}

/** How many cards wait for the lawyer. */
export function StewardBadge({ count, right = -5, top = -3 }: StewardBadgeProps) {
  const { dark } = useStewardPalette()
  if (count <= 0) return null
  return (
    <View
      pointerEvents="none"
      style={{
        position: "absolute",
        top,
        right,
        minWidth: 22,
        height: 22,
        paddingHorizontal: 5,
        alignItems: "center",
        justifyContent: "center",
        borderRadius: 11,
        borderWidth: 2,
        borderColor: stewardButtonRing(dark),
        backgroundColor: dark ? "#db3b3e" : "#ff383c"
      }}
    >
      <AppText
        allowFontScaling={false}
        className="font-orvel-bold"
        style={{ color: "#ffffff", fontSize: 11, lineHeight: 14 }}
      >
        {count > MOST_SHOWN ? `${MOST_SHOWN}+` : count}
      </AppText>
    </View>
  )
}
