import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { Card } from "../theme/views/Card"
import { Screen } from "../theme/views/Screen"
import { ConnectionEnvironmentRow } from "./ConnectionEnvironmentRow"
import { useIsCatalogUnreadable, useWorkspaceState } from "../connection/computers/environments"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "./pairingRoutes"
import { useRemoteConnections } from "./remoteConnections"

function NoComputers() {
  return (
    <Card className="items-center gap-3 px-5 py-7">
      <View className="h-11 w-11 items-center justify-center rounded-xl bg-subtle">
        <SymbolView
          name="point.3.connected.trianglepath.dotted"
          size={20}
          tintColorClassName="accent-icon-muted"
        />
      </View>
      <AppText className="text-center text-sm text-foreground-muted">
        尚未连接电脑。{"\n"}点击 <AppText className="font-orvel-bold text-sm text-foreground">+</AppText>{" "}
        添加。
      </AppText>
    </Card>
  )
}

/** The paired computers. */
export default function ConnectionsRouteScreen() {
  const navigation = useNavigation()
  const connections = useRemoteConnections()
  const { isLoadingConnections } = useWorkspaceState().state
  const isUnreadable = useIsCatalogUnreadable()
  const [expandedId, setExpandedId] = useState<EnvironmentId | null>(null)

  const addComputer = () => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)
  const computers = connections.connectedEnvironments

  return (
    <Screen title="电脑" actions={[{ icon: "plus", accessibilityLabel: "添加电脑", onPress: addComputer }]}>
      {isUnreadable && (
        <AppText accessibilityLiveRegion="polite" className="px-2 text-sm text-danger-foreground">
          本机保存的电脑暂时读不出来，正在重试。
        </AppText>
      )}
      {computers.length > 0 && (
        <Card>
          {computers.map((environment, index) => {
            const { environmentId } = environment
            const isExpanded = environmentId === expandedId
            return (
              <View key={environmentId} className={index > 0 ? "border-t border-border-subtle" : ""}>
                <ConnectionEnvironmentRow
                  environment={environment}
                  expanded={isExpanded}
                  onToggle={() => setExpandedId(isExpanded ? null : environmentId)}
                  onReconnect={(id) => void connections.onReconnectEnvironment(id)}
                  onRemove={connections.onRemoveEnvironmentPress}
                  onUpdate={connections.onUpdateEnvironment}
                />
              </View>
            )
          })}
        </Card>
      )}
      {computers.length === 0 && !isLoadingConnections && <NoComputers />}
      <Card>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="添加电脑"
          onPress={addComputer}
          className="min-h-14 flex-row items-center gap-3 px-4 active:bg-subtle"
        >
          <SymbolView name="plus" size={18} tintColorClassName="accent-icon" />
          <AppText className="font-orvel-bold text-base">添加电脑</AppText>
        </Pressable>
      </Card>
    </Screen>
  )
}
