import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { KeyboardAwareScrollView } from "../platform/screen/keyboardAwareScroll"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useGoBack } from "../theme/navigation/useGoBack"
import { SymbolView } from "../theme/icons/SymbolView"
import { joinClasses } from "../theme/joinClasses"
import { AppText } from "../theme/text/AppText"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { ConnectionEnvironmentRow } from "./ConnectionEnvironmentRow"
import { useIsCatalogUnreadable, useWorkspaceState } from "../connection/computers/environments"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "./pairingRoutes"
import { useRemoteConnections } from "./remoteConnections"

const CARD = "overflow-hidden rounded-[24px] border-continuous bg-card"

function NoComputers() {
  return (
    <View className={joinClasses(CARD, "items-center gap-3 px-5 py-7")}>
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
    </View>
  )
}

/** The paired computers. */
export default function ConnectionsRouteScreen() {
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const connections = useRemoteConnections()
  const { isLoadingConnections } = useWorkspaceState().state
  const isUnreadable = useIsCatalogUnreadable()
  const [expandedId, setExpandedId] = useState<EnvironmentId | null>(null)

  const addComputer = () => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)
  const computers = connections.connectedEnvironments

  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title="电脑"
        onBack={useGoBack()}
        actions={[{ icon: "plus", accessibilityLabel: "添加电脑", onPress: addComputer }]}
      />
      <KeyboardAwareScrollView
        bottomOffset={72}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{
          gap: 16,
          paddingHorizontal: 20,
          paddingTop: 16,
          paddingBottom: Math.max(bottom, 18) + 18
        }}
      >
        <View className="w-full max-w-2xl gap-4 self-center">
          {isUnreadable && (
            <AppText accessibilityLiveRegion="polite" className="px-2 text-sm text-danger-foreground">
              本机保存的电脑暂时读不出来，正在重试。
            </AppText>
          )}
          {computers.length > 0 && (
            <View className={CARD}>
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
            </View>
          )}
          {computers.length === 0 && !isLoadingConnections && <NoComputers />}
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="添加电脑"
            onPress={addComputer}
            className={joinClasses(CARD, "min-h-14 flex-row items-center gap-3 px-4 active:bg-subtle")}
          >
            <SymbolView name="plus" size={18} tintColorClassName="accent-icon" />
            <AppText className="font-orvel-bold text-base">添加电脑</AppText>
          </Pressable>
        </View>
      </KeyboardAwareScrollView>
    </View>
  )
}
