import { resolveEnvironmentMachineKind } from "@quarnix/contracts/server/serverConfig"
import { computerPreferences } from "../../connection/computers/computerPreferences"
import { EnvironmentMachineSymbol } from "../../connection/computers/EnvironmentMachineSymbol"
import { useWorkspaceState } from "../../connection/computers/environments"
import {
  CONNECTIONS_NEW_SCAN_PARAMS,
  SETTINGS_ENVIRONMENT_NEW_ROUTE
} from "../../connection/computers/pairingRoutes"
import type { WorkspaceEnvironment } from "../../connection/computers/workspaceState"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { useLastContact } from "../../connection/lastContact"
import { usePreferences } from "../../persistence/preferences/preferencesState"
import { SymbolView } from "../../theme/icons/SymbolView"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { useSettingsPages } from "../useSettingsPages"
import { pickCurrentComputerId } from "./currentComputer"
import { MeFlatGroup, MeFlatRow } from "./MeRows"
import { formatComputerSyncSubtitle } from "./syncTime"

function MeComputerRow({
  computer,
  isCurrent,
  nowMs,
  onPress
}: {
  readonly computer: WorkspaceEnvironment
  readonly isCurrent: boolean
  readonly nowMs: number
  readonly onPress: () => void
}) {
  const { connectionBlockedReason, connectionError, connectionState, environmentId } = computer
  const kind = resolveEnvironmentMachineKind(useEnvironmentServerConfig(environmentId))
  const lastSyncAt = useLastContact(environmentId)
  const title = computer.fullName
  const subtitle = formatComputerSyncSubtitle({
    connectionError,
    connectionState,
    isTakenOver: connectionBlockedReason === "replaced",
    lastSyncAt,
    nowMs
  })
  return (
    <MeFlatRow
      title={title}
      subtitle={subtitle}
      accessibilityLabel={`${title}，${subtitle}${isCurrent ? "，当前电脑" : ""}`}
      iconElement={<EnvironmentMachineSymbol kind={kind} size={20} tintColorClassName="accent-icon-muted" />}
      right={isCurrent && <SymbolView name="checkmark" size={18} tintColorClassName="accent-icon" />}
      onPress={onPress}
    />
  )
}

export function MeComputersSection({ nowMs }: { readonly nowMs: number }) {
  const openPage = useSettingsPages()
  const { environments } = useWorkspaceState()
  const preferences = usePreferences(computerPreferences)
  const target = preferences?.homeConversationTarget
  const currentId = pickCurrentComputerId({
    connectedIds: environments.map(({ environmentId }) => environmentId),
    onlineIds: environments
      .filter(({ connectionState }) => connectionState === "connected")
      .map(({ environmentId }) => environmentId),
    preferredEnvironmentId: preferences?.computerRouteEnvironmentId,
    homeTargetEnvironmentId: target?.kind === "computer" ? target.environmentId : undefined
  })
  return (
    <>
      <SectionHeading className="mt-8" title="电脑" />
      <MeFlatGroup>
        {environments.map((computer) => (
          <MeComputerRow
            key={computer.environmentId}
            computer={computer}
            isCurrent={computer.environmentId === currentId}
            nowMs={nowMs}
            onPress={() => openPage("SettingsEnvironments")}
          />
        ))}
        <MeFlatRow
          icon="qrcode.viewfinder"
          title="添加电脑"
          value="扫电脑上的二维码"
          showChevron
          onPress={() => openPage(SETTINGS_ENVIRONMENT_NEW_ROUTE, CONNECTIONS_NEW_SCAN_PARAMS)}
        />
      </MeFlatGroup>
    </>
  )
}
