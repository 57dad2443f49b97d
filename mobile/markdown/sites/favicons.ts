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

/** The address of a site's icon. Null if there is no `service` that provides icons, or it must not learn of this site. */
export const faviconUrlForOrigin = (origin: string, service: string | undefined): string | null => {
  const url = service !== undefined && URL.canParse(origin) ? new URL(origin) : null
  return url !== null && isPublicFaviconHost(url.hostname)
    ? `${service}/s2/favicons?domain=${encodeURIComponent(url.host)}&sz=32`
    : null
}
