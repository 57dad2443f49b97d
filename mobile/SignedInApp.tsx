import { Pressable, View } from "react-native"
import { accountClient } from "./account/accountClient"
import { getDeviceToken } from "./account/accountSession"
import { composeGreeting, displayGreetingName } from "./account/preferredName"
import { refreshPreferredName, usePreferredName } from "./account/preferredNameStore"
import { signOutLocally } from "./account/signingIn"
import { runtime } from "./persistence/runtime"
import { showAlert } from "./platform/alerts"
import { AppText } from "./theme/text/AppText"
import { useEffect } from "react"

const signOut = async () => {
  const token = getDeviceToken()
  // The service may be away; the phone forgets the session all the same.
  if (token !== null) await runtime.runPromise(accountClient.logout(token)).catch(() => undefined)
  if (!(await signOutLocally("已退出登录。"))) showAlert("无法退出登录", "请重试。", [{ text: "知道了" }])
}

/** What a signed-in user sees. */
export function SignedInApp() {
  const name = usePreferredName()
  useEffect(() => void refreshPreferredName(), [])
  return (
    <View className="flex-1 items-center justify-center gap-6 bg-screen px-6">
      <AppText accessibilityRole="header" className="text-center font-orvel-semibold text-3xl">
        {composeGreeting("你好", displayGreetingName(name))}
      </AppText>
      <Pressable
        accessibilityRole="button"
        onPress={() => void signOut()}
        className="min-h-11 justify-center rounded-full bg-subtle px-5 active:bg-subtle-strong"
      >
        <AppText className="text-danger-foreground">退出登录</AppText>
      </Pressable>
    </View>
  )
}
