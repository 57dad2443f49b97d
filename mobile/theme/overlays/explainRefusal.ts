import type { Access } from "../../platform/device/access"
import { links } from "../../platform/exchange/links"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../text/errorTexts"

export interface RefusalTexts {
  readonly title: string
  /** What it would be good for, where the user can still be asked. */
  readonly askable: string
  /** That only the settings can change it. */
  readonly refused: string
}

/** Tells who has not allowed something what to do about it, and leads to the settings where nothing else helps. */
export const explainRefusal = (
  access: Exclude<Access, "granted">,
  { askable, refused, title }: RefusalTexts
): void => {
  if (access === "askable") return showAlert(title, askable)
  const openSettings = () => {
    links.openAppSettings().catch((error: unknown) => showAlert(title, userFacingErrorText(error, refused)))
  }
  showAlert(title, refused, [
    { text: "取消", style: "cancel" },
    { text: "打开设置", onPress: openSettings }
  ])
}
