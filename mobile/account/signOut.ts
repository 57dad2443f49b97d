import { runtime } from "../persistence/runtime"
import { showAlert } from "../platform/screen/alerts"
import { showTopToast } from "../theme/overlays/topToast"
import { accountClient } from "./accountClient"
import { getDeviceToken } from "./accountSession"
import { signOutLocally } from "./signingIn"

/** When the service answers sooner than this, no message is shown. */
const PATIENCE_MS = 600

/** Ends the session at the service and on this phone. If the service is away, the phone forgets the session all the same. */
export const signOut = async (): Promise<void> => {
  const token = getDeviceToken()
  const telling = setTimeout(() => showTopToast("正在退出登录…"), PATIENCE_MS)
  if (token !== null) await runtime.runPromise(accountClient.logout(token)).catch(() => undefined)
  clearTimeout(telling)
  // An unreachable service takes seconds. Meanwhile a second press may have ended this session, and a new one have
  // begun.
  const present = getDeviceToken()
  if (present !== null && present !== token) return
  if (!(await signOutLocally("已退出登录。"))) showAlert("无法退出登录", "请重试。")
}
