import { links } from "../../../platform/exchange/links"
import { showAlert } from "../../../platform/screen/alerts"
import { phoneDialUrl } from "../../rules/phoneDial"

export const call = async (phone: string): Promise<void> => {
  const url = phoneDialUrl(phone)
  if (url === null) return
  try {
    await links.open(url)
  } catch {
    showAlert("无法拨号", "当前设备不支持直接拨打电话。")
  }
}
