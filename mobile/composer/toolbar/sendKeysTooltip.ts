import { sendsByEnter } from "../../platform/screen/focus"
import { tooltip } from "../../platform/screen/tooltip"

/** Names the keys that do the same as the button, as long as that sends what is written. */
export const sendKeysTooltip = (sends: boolean) => {
  const keys = sendsByEnter() ? "Enter 发送，Shift + Enter 换行" : "Ctrl 或 ⌘ + Enter 发送"
  return tooltip(sends ? keys : "")
}
