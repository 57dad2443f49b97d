import { useNavigation } from "@react-navigation/native"
import { displayGreetingName } from "../account/preferredName"
import { usePreferredName } from "../account/preferredNameStore"
import { signOut } from "../account/signOut"
import { showConfirmDialog } from "../theme/overlays/confirmDialog"
import { Screen } from "../theme/views/Screen"
import { SettingsRow } from "../theme/views/SettingsRow"
import { SettingsSection } from "../theme/views/SettingsSection"

const askToSignOut = () =>
  showConfirmDialog({
    title: "退出登录？",
    message: "已配对的电脑会留在这台手机上，别的账号看不到。",
    confirmText: "退出登录",
    destructive: true,
    onConfirm: () => void signOut()
  })

export default function SettingsRouteScreen() {
  const navigation = useNavigation()
  return (
    <Screen>
      <SettingsSection title={displayGreetingName(usePreferredName()) ?? undefined} card>
        <SettingsRow icon="desktopcomputer" label="电脑" onPress={() => navigation.navigate("Connections")} />
        <SettingsRow icon="person.crop.circle" label="退出登录" onPress={askToSignOut} />
      </SettingsSection>
    </Screen>
  )
}
