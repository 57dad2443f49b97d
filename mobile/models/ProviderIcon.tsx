import { View } from "react-native"
import { useUniwindTheme } from "../theme/appearance/appearance"
import { OrvelWordmark } from "../theme/brand/OrvelWordmark"
import { BRAND_ARTWORK, type ArtworkKey } from "./brandArtwork"
import { BrandPicture } from "./BrandPicture"

const LOGOS: ReadonlyMap<string, ArtworkKey> = new Map([
  ["antigravity", "antigravity"],
  ["claudeAgent", "claude"],
  ["cursor", "cursor"],
  ["grok", "xai"],
  ["opencode", "opencode"]
])

/** The logo of an agent, by the kind that its computer gives it. It stands beside the agent's name, so it isn't read out. */
export function ProviderIcon({ driver, size }: { readonly driver: string; readonly size: number }) {
  const foreground = useUniwindTheme()["--color-foreground"]
  return (
    <View aria-hidden>
      {driver === "veskora" ? (
        <OrvelWordmark height={size} colorClassName="accent-icon" />
      ) : (
        <BrandPicture
          artwork={BRAND_ARTWORK[LOGOS.get(driver) ?? "openai"]!}
          size={size}
          color={foreground}
        />
      )}
    </View>
  )
}
