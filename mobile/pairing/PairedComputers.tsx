import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useState } from "react"
import { View } from "react-native"
import { useIsCatalogUnreadable, useWorkspaceState } from "../connection/computers/environments"
import type { WorkspaceEnvironment } from "../connection/computers/workspaceState"
import { environmentCatalog } from "../connection/environmentCatalog"
import { onceAtATime } from "../connection/underWay"
import { useAtomCommand } from "../connection/useAtomCommand"
import { showAlert } from "../platform/screen/alerts"
import { AppText } from "../theme/text/AppText"
import { ROW_LINE, RowGroup } from "../theme/views/rows/RowGroup"
import { ConnectionEnvironmentRow } from "./ConnectionEnvironmentRow"
import { lostWithComputer } from "./lostWithComputer"
import { updateBearerConnection } from "./pairingCommands"

/** The paired computers, of which one at a time is open to be changed. */
export function PairedComputers() {
  const remove = useAtomCommand(environmentCatalog.remove, "environment remove")
  const reconnect = useAtomCommand(environmentCatalog.retryNow, "environment retry")
  const update = useAtomCommand(updateBearerConnection, { reportFailure: false })
  const { environments: computers } = useWorkspaceState()
  const isUnreadable = useIsCatalogUnreadable()
  const [expandedId, setExpandedId] = useState<EnvironmentId | null>(null)
  const askToRemove = async ({ environmentId, fullName }: WorkspaceEnvironment) => {
    const lost = await lostWithComputer(environmentId)
    const removed = `将断开连接并从本机移除 ${fullName}。`
    showAlert("移除电脑？", lost.length > 0 ? `${removed}${lost.join("、")}会一起删除。` : removed, [
      { text: "取消", style: "cancel" },
      { text: "移除", style: "destructive", onPress: () => void remove(environmentId) }
    ])
  }
  return (
    <>
      {isUnreadable && (
        <AppText accessibilityLiveRegion="polite" className="px-2 text-sm text-danger-foreground">
          暂时无法读取本机保存的电脑，正在重试。
        </AppText>
      )}
      {computers.length > 0 && (
        <RowGroup>
          {computers.map((environment) => {
            const { environmentId } = environment
            const isExpanded = environmentId === expandedId
            return (
              <View key={environmentId} className={ROW_LINE}>
                <ConnectionEnvironmentRow
                  environment={environment}
                  expanded={isExpanded}
                  onToggle={() => setExpandedId(isExpanded ? null : environmentId)}
                  onReconnect={() => void reconnect(environmentId)}
                  onRemove={() =>
                    void onceAtATime("ask to remove a computer", () => askToRemove(environment))
                  }
                  onUpdate={({ displayUrl, label }) =>
                    update({ environmentId, label, httpBaseUrl: displayUrl })
                  }
                />
              </View>
            )
          })}
        </RowGroup>
      )}
    </>
  )
}
