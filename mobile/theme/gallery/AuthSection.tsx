import { View } from "react-native"
import { AuthButton, AuthField, AuthHeading, AuthHint, AuthText } from "../auth/AuthParts"
import { AuthStep } from "../auth/AuthStep"
import { useAuthPalette } from "../auth/authStyle"
import { AuthSubPage } from "../auth/AuthSubPage"
import { showTopToast } from "../overlays/topToast"

const press = () => showTopToast("已按下")

export function AuthSection() {
  const palette = useAuthPalette()
  return (
    <View style={{ height: 720 }}>
      <AuthSubPage onBack={press}>
        <AuthHeading title="连接电脑" subtitle="在电脑上确认后即可使用。" size="page" />
        <AuthField>
          <AuthText style={{ color: palette.muted, fontSize: 16 }}>192.168.1.20</AuthText>
        </AuthField>
        <AuthStep first index={0} state="done" title="扫描二维码" detail="办公室电脑" trailing="2 秒" />
        <AuthStep index={1} state="active" title="在电脑上核对数字" />
        <AuthStep index={2} state="pending" title="完成配对" />
        <AuthStep index={3} state="number" title="打开电脑上的梧岚" />
        {(["primary", "secondary"] as const).map((variant) => (
          <AuthButton key={variant} variant={variant} label="继续" onPress={press} />
        ))}
        <AuthHint>案卷保存在你自己的电脑上</AuthHint>
      </AuthSubPage>
    </View>
  )
}
