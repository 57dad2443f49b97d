import type { ToolActivityIcon } from "@quarnix/contracts/providers/toolActivity"
import type { ThemeAppearance } from "../../theme/catalogue/theme"
import { isPublicFaviconHost } from "./hosts"

/**
 * The picture that came with a step of the agent. None is fetched: a page that the agent reads can have it name any address,
 * which would learn of the case and its reader.
 */
export const toolActivityPicture = (
  icon: Exclude<ToolActivityIcon, { readonly _tag: "native-app" }>,
  appearance: ThemeAppearance
): string | null => {
  const [light, dark] =
    icon._tag === "website" ? [icon.faviconUrl, icon.faviconUrlDark] : [icon.logoUrl, icon.logoUrlDark]
  const given = appearance === "dark" ? [dark, light] : [light]
  return given.find((url) => url?.startsWith("data:image/")) ?? null
}

/** Knows the icons of all sites. */
const ICON_SERVICE = "https://www.google.com/s2/favicons"

/** For a link in a text. Null where the service must not learn of the host. */
export const faviconUrlForOrigin = (origin: string, size = 32): string | null => {
  const url = URL.canParse(origin) ? new URL(origin) : null
  return url !== null && isPublicFaviconHost(url.hostname)
    ? `${ICON_SERVICE}?domain=${encodeURIComponent(url.host)}&sz=${size}`
    : null
}
