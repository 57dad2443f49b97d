import { useAtomValue } from "@effect/atom-react/Hooks"
import { type NavigationProp, type ParamListBase, useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { useAccountSession } from "../../account/accountSession"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../connection/computers/pairingRoutes"
import { useIsUnderWay } from "../../connection/underWay"
import { QUICK_SYNC } from "../../settings/me/quickChatSync"
import { AppText, RowText } from "../../theme/text/AppText"
import { openSettings } from "../../theme/views/openSettings"
import { RoundSymbol, TabRow, TabSection } from "./TabSection"
import { syncComputer, toolsSyncAtom } from "./toolsSync"
import type { ToolsSyncComputer, ToolsSyncSummary } from "./toolsSyncSummary"

function Lines({ subtitle, title }: { readonly title: string; readonly subtitle: string }) {
  return (
    <>
      <RowText className="text-base">{title}</RowText>
      <AppText className="text-xs text-foreground-muted">{subtitle}</AppText>
    </>
  )
}

function EncryptionRow({ summary }: { readonly summary: ToolsSyncSummary }) {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const { paired, subtitle, title } = summary
  const lines = <Lines title={title} subtitle={subtitle} />
  return paired ? (
    <TabRow
      label={`${title}，${subtitle}`}
      leading={<RoundSymbol name="checkmark.circle" />}
      trailing={<AppText className="text-sm text-foreground-muted">已开启</AppText>}
    >
      {lines}
    </TabRow>
  ) : (
    <TabRow
      label={`${title}，去配对`}
      leading={<RoundSymbol name="qrcode.viewfinder" />}
      trailing={
        <View className="rounded-full bg-primary px-3 py-1.5">
          <AppText className="text-sm text-primary-foreground">去配对 ›</AppText>
        </View>
      }
      onPress={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
    >
      {lines}
    </TabRow>
  )
}

function ComputerRow({ computer }: { readonly computer: ToolsSyncComputer }) {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const isSyncing = useIsUnderWay(QUICK_SYNC)
  const { did, label, online, subtitle } = computer
  const press = () => {
    if (did !== null) return void syncComputer(computer)
    openSettings(navigation, { screen: "SettingsContent", params: { screen: "SettingsEnvironments" } })
  }
  return (
    <TabRow
      label={`${label}，${subtitle}`}
      leading={<RoundSymbol name="desktopcomputer" isFaint={!online} />}
      busy={isSyncing}
      onPress={press}
    >
      <Lines title={label} subtitle={subtitle} />
    </TabRow>
  )
}

function AccountRow() {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const session = useAccountSession()
  if (session.phase !== "signedIn") return null
  const title = `当前账号 · ${session.user.phone}`
  return (
    <TabRow label={title} leading={<RoundSymbol name="person" />} onPress={() => openSettings(navigation)}>
      <Lines title={title} subtitle="手机与电脑共享同一账号服务" />
    </TabRow>
  )
}

/** How the phone, its computers and the account are connected. */
export function SyncSection() {
  const summary = useAtomValue(toolsSyncAtom)
  return (
    <TabSection title="多端同步与账户">
      {summary !== null && <EncryptionRow summary={summary} />}
      {summary?.computers.map((computer) => (
        <ComputerRow key={computer.environmentId} computer={computer} />
      ))}
      <AccountRow />
    </TabSection>
  )
}
