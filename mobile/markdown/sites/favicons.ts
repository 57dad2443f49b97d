import type { ToolActivityIcon } from "@quarnix/contracts/providers/toolActivity"
import type { ThemeAppearance } from "../../theme/catalogue/theme"
import { isPublicFaviconHost } from "./hosts"

const LONGEST_URL = 4096

const parsed = (text: string | undefined, schemes: ReadonlyArray<string>): URL | null => {
  if (!text || text.length > LONGEST_URL || !URL.canParse(text)) return null
  const url = new URL(text)
  return schemes.includes(url.protocol) ? url : null
}

const WEB = ["http:", "https:"]

const explicitFaviconUrl = (text: string | undefined) => parsed(text, [...WEB, "data:"])?.href

/** Sites whose icon cannot be seen on every background. */
const THEMED_FAVICONS: ReadonlyMap<string, Readonly<Record<ThemeAppearance, string>>> = new Map([
  [
    "github.com",
    {
      light: "https://github.githubassets.com/favicons/favicon.svg",
      dark: "https://github.githubassets.com/favicons/favicon-dark.svg"
    }
  ]
])

/** The icon of a page that a tool worked on. It is asked of the site itself. */
export const toolActivityFaviconUrl = (
  icon: Extract<ToolActivityIcon, { readonly _tag: "website" }>,
  appearance: ThemeAppearance
): string | null => {
  const page = parsed(icon.pageUrl, WEB)
  const themed = page && THEMED_FAVICONS.get(page.hostname)?.[appearance]
  const given = explicitFaviconUrl(icon.faviconUrl)
  const own = page && new URL("/favicon.ico", page.origin).href
  return appearance === "dark"
    ? (explicitFaviconUrl(icon.faviconUrlDark) ?? themed ?? given ?? own)
    : (given ?? themed ?? own)
}

/** Knows the icons of all sites. */
const ICON_SERVICE = "https://www.google.com/s2/favicons"

/** For a link in a text. Null where the service must not learn of the host. */
export const faviconUrlForOrigin = (origin: string, size = 32): string | null => {
  const url = parsed(origin, WEB)
  return url !== null && isPublicFaviconHost(url.hostname)
    ? `${ICON_SERVICE}?domain=${encodeURIComponent(url.host)}&sz=${size}`
    : null
}
