import { links } from "../../platform/exchange/links"
import { showTopToast } from "../../theme/overlays/topToast"

/** Leads out of the app, to a page, a mail or a call. */
export const openAddress = (href: string): void =>
  void links.open(href).catch(() => showTopToast("无法打开这个链接"))
