import { useWorkspaceState } from "../connection/computers/environments"
import {
  CONNECTIONS_NEW_SCAN_PARAMS,
  SETTINGS_ENVIRONMENT_NEW_ROUTE
} from "../connection/computers/pairingRoutes"
import { NoComputers } from "../pairing/NoComputers"
import { PairedComputers } from "../pairing/PairedComputers"
import { Screen } from "../theme/views/Screen"
import { useSettingsPages } from "./useSettingsPages"

/** The paired computers, to be renamed, reconnected and removed. */
export default function SettingsEnvironmentsRouteScreen() {
  const openPage = useSettingsPages()
  const { environments, state } = useWorkspaceState()
  const addComputer = () => openPage(SETTINGS_ENVIRONMENT_NEW_ROUTE, CONNECTIONS_NEW_SCAN_PARAMS)
  return (
    <Screen title="电脑" actions={[{ icon: "plus", accessibilityLabel: "添加电脑", onPress: addComputer }]}>
      <PairedComputers />
      {environments.length === 0 && !state.isLoadingConnections && <NoComputers onAdd={addComputer} />}
    </Screen>
  )
}
