import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useState } from "react"
import { View } from "react-native"
import { useIsCatalogUnreadable } from "../connection/computers/environments"
import { AppText } from "../theme/text/AppText"
import { Card } from "../theme/views/Card"
import { ConnectionEnvironmentRow } from "./ConnectionEnvironmentRow"
import { useRemoteConnections } from "./remoteConnections"

/** The paired computers, of which one at a time is open to be changed. */
export function PairedComputers() {
  const connections = useRemoteConnections()
  const isUnreadable = useIsCatalogUnreadable()
  const [expandedId, setExpandedId] = useState<EnvironmentId | null>(null)
  const computers = connections.connectedEnvironments
  return (
    <>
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
    </>
  )
}
