import type { Links } from "./links"
import { safeLink } from "./safeLink"

const initial = window.location.href

export const links: Links = {
  home: () => `${window.location.origin}/`,
  initial: async () => initial,
  // The navigation reads the address bar itself.
  forgetPlace: () => window.history.replaceState(null, "", "/"),
  // Following a link to the app loads the page anew; the browser's own history belongs to the navigation.
  subscribe: () => () => undefined,
  hasBroughtUser: () => false,
  open: async (url) => {
    const link = safeLink(url)
    if (/^https?:/.test(link)) window.open(link, "_blank", "noopener,noreferrer")
    else window.location.assign(link)
  },
  openAppSettings: () => Promise.reject(new Error("请在浏览器地址栏旁的网站设置里允许。"))
}
