import { View } from "react-native"
import { useAccountSession } from "../../account/accountSession"
import { preferredNameInitial } from "../../account/preferredName"
import { usePreferredName } from "../../account/preferredNameStore"
import { AppText } from "../../theme/text/AppText"
import { maskPhoneNumber } from "./maskPhoneNumber"

export function MeProfileHeader() {
  const session = useAccountSession()
  const name = usePreferredName()
  const phone = session.phase === "signedIn" ? maskPhoneNumber(session.user.phone) : ""
  const title = session.phase === "signedIn" ? (name ?? phone) : "未登录"
  return (
    <View className="flex-row items-center gap-4 pt-2">
      <View className="h-16 w-16 items-center justify-center rounded-full bg-foreground">
        <AppText allowFontScaling={false} className="font-orvel-bold text-screen" style={{ fontSize: 26 }}>
          {preferredNameInitial(name) ?? "我"}
        </AppText>
      </View>
      <View className="min-w-0 flex-1 gap-0.5">
        <AppText numberOfLines={2} className="font-orvel-bold text-xl tabular-nums">
          {title}
        </AppText>
        {name !== null && phone !== "" && (
          <AppText className="text-sm text-foreground-muted tabular-nums">{phone}</AppText>
        )}
      </View>
    </View>
  )
}
