import { View } from "react-native"
import { joinClasses } from "../theme/joinClasses"
import { AppText } from "../theme/text/AppText"
import { ProviderIcon } from "./ProviderIcon"
import { type ProviderInstanceLook, providerInstanceInitials } from "./providerInstance"

/** The logo of an agent, with a badge that tells apart several agents of the same kind. */
export function ProviderInstanceIcon({
  look: { accentColor, displayName, driver, showBadge },
  size,
  surface
}: {
  readonly look: ProviderInstanceLook
  readonly size: number
  /** The colour behind it as a border, such as "border-drawer": the badge is cut out of that. */
  readonly surface: string
}) {
  return (
    <View aria-hidden>
      <View className="opacity-60">
        <ProviderIcon driver={driver} size={size} />
      </View>
      {showBadge && (
        // Wider than the logo: two Chinese characters would stand below each other.
        <View className="absolute -bottom-[3px] -left-3 -right-[3px] items-end">
          <View
            className={joinClasses(
              "h-3 min-w-3 items-center justify-center rounded-full border bg-card px-0.5",
              surface
            )}
            style={accentColor !== undefined && { backgroundColor: accentColor }}
          >
            {/* Part of the icon: letters in the user's text size would not fit. */}
            <AppText
              allowFontScaling={false}
              numberOfLines={1}
              className={joinClasses(
                "font-orvel-bold",
                accentColor === undefined ? "text-foreground-muted" : "text-white"
              )}
              style={{ fontSize: 7, lineHeight: 9 }}
            >
              {providerInstanceInitials(displayName)}
            </AppText>
          </View>
        </View>
      )}
    </View>
  )
}
