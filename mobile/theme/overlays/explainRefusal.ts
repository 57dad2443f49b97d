import type { Access } from "../../platform/device/access"
import { links } from "../../platform/exchange/links"
import { showAlert } from "../../platform/screen/alerts"

export interface RefusalTexts {
  /** As the settings call it. */
  readonly what: "相机" | "麦克风"
  readonly title: string
  /** What it would be good for, where the user can still be asked. */
  readonly askable: string
  /** That only the settings can change it. */
  readonly refused: string
}

/** Tells who has not allowed something what to do about it, and leads to the settings where nothing else helps. */
export const explainRefusal = (
  access: Exclude<Access, "granted">,
  { askable, refused, title, what }: RefusalTexts
): void => {
  if (access === "askable") return showAlert(title, askable)
  const openSettings = () => {
    links.openAppSettings().catch(() => {
      showAlert(title, `请在浏览器地址栏旁的网站设置里允许使用${what}。`)
    })
  }
  showAlert(title, refused, [
    { text: "取消", style: "cancel" },
    { text: "打开设置", onPress: openSettings }
  ])
}
