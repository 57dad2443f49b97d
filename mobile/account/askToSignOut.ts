import { showAlert } from "../platform/screen/alerts"
import { signOut } from "./signOut"

/** `isSomethingLeft`: something on this phone has not reached any computer, and only this user can send it from here. */
export const askToSignOut = (isSomethingLeft: boolean): void =>
  showAlert(
    "退出登录？",
    `退出后需要重新登录才能使用梧岚。${isSomethingLeft ? "还没送到电脑的内容会留在这部手机上，你在这里重新登录后才能送出。" : ""}`,
    [
      { text: "取消", style: "cancel" },
      { text: "退出登录", style: "destructive", onPress: () => void signOut() }
    ]
  )
