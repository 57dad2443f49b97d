import type { Access } from "../../platform/device/access"
import { links } from "../../platform/exchange/links"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../text/errorTexts"

export interface RefusalTexts {
  readonly title: string
  /** Says what the access is needed for. Shown if the system can still ask the user. */
  readonly askable: string
  /** Says that only the system's settings can give the access. */
  readonly refused: string
}

/** Explains what does not work without the user's permission, and offers the settings if only they can change that. */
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
