import { links } from "../../platform/exchange/links"
import { showTopToast } from "../../theme/overlays/topToast"

/** Opens a web page, a mail or a call outside the app. */
export const openAddress = (href: string): void =>
  void links.open(href).catch(() => showTopToast("无法打开这个链接"))
