import { showAlert } from "../platform/screen/alerts"
import { signOut } from "./signOut"

export const askToSignOut = (): void =>
  showAlert("退出登录？", "退出后需要重新登录才能使用梧岚。", [
    { text: "取消", style: "cancel" },
    { text: "退出登录", style: "destructive", onPress: () => void signOut() }
  ])
