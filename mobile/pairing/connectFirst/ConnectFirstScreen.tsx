import { useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { askToSignOut } from "../../account/askToSignOut"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../connection/computers/pairingRoutes"
import { AuthPage } from "../../theme/auth/AuthPage"
import { AuthButton, AuthHeading, AuthText, AuthTextLink } from "../../theme/auth/AuthParts"
import { AuthStep } from "../../theme/auth/AuthStep"
import { useAuthPalette } from "../../theme/auth/authStyle"
import { isSomethingLeft } from "../isSomethingLeft"
import { AccountDesktopCards } from "../relay/AccountDesktopCards"
import { useDiscoveredDesktops } from "../relay/useDiscoveredDesktops"
import { CONNECT_FIRST_STEPS } from "./connectFirst"

const refreshText = (hasDesktops: boolean, isLoading: boolean) => {
  if (isLoading) return hasDesktops ? "正在刷新电脑状态…" : "正在查找同账号电脑…"
  return hasDesktops ? "刷新电脑状态" : "刷新查找同账号电脑"
}

/** Shown to a user without a paired computer, in place of the main tabs. */
export default function ConnectFirstScreen({
  onSkip,
  phoneLabel
}: {
  readonly onSkip: () => void
  readonly phoneLabel: string
}) {
  const navigation = useNavigation()
  const { foreground, muted } = useAuthPalette()
  const { desktops, loading, refresh } = useDiscoveredDesktops(true)
  const hasDesktops = desktops.length > 0
  return (
    <AuthPage
      brandAccessory={
        <AuthTextLink onPress={onSkip}>
          <AuthText style={{ color: muted, fontSize: 15 }}>先不连</AuthText>
        </AuthTextLink>
      }
      footer={
        <View style={{ flexDirection: "row", alignItems: "center", justifyContent: "center" }}>
          <AuthText style={{ color: muted, fontSize: 13 }}>
            已登录 {phoneLabel === "" ? "" : `${phoneLabel} · `}
          </AuthText>
          <AuthTextLink onPress={() => askToSignOut(isSomethingLeft())}>
            <AuthText style={{ color: foreground, fontSize: 13 }}>换个账号</AuthText>
          </AuthTextLink>
        </View>
      }
    >
      <AuthHeading title="连上你的电脑" subtitle="案件、材料、会话都在电脑上，手机连上以后才看得到。" />
      <AccountDesktopCards
        desktops={desktops}
        action="连接这台电脑"
        onChoose={(accountDesktop) => navigation.navigate("ConnectionsNew", { accountDesktop })}
      />
      {!hasDesktops && (
        <View style={{ marginTop: 16 }}>
          {CONNECT_FIRST_STEPS.map((step, index) => (
            <AuthStep key={step.title} {...step} index={index} first={index === 0} state="number" />
          ))}
        </View>
      )}
      <AuthButton
        label="扫描二维码"
        icon="qrcode.viewfinder"
        variant={hasDesktops ? "secondary" : "primary"}
        onPress={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
      />
      <AuthTextLink
        disabled={loading}
        onPress={refresh}
        style={{ marginTop: 24, opacity: loading ? 0.55 : 1 }}
      >
        <AuthText style={{ color: muted, fontSize: 14 }}>{refreshText(hasDesktops, loading)}</AuthText>
      </AuthTextLink>
      <AuthTextLink onPress={() => navigation.navigate("ConnectionsNew")} style={{ marginTop: 24 }}>
        <AuthText style={{ color: foreground, fontSize: 15, fontWeight: "600" }}>手动输入地址</AuthText>
      </AuthTextLink>
    </AuthPage>
  )
}
