import { useNavigation } from "@react-navigation/native"
import { Button } from "../../theme/views/Button"
import { useWorkspaceState } from "./environments"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "./pairingRoutes"

/** A button to add a computer, for pages that stay empty without one. Draws nothing once a computer is paired. */
export function AddFirstComputer() {
  const navigation = useNavigation()
  const { hasConnections, isLoadingConnections } = useWorkspaceState().state
  if (hasConnections || isLoadingConnections) return null
  return (
    <Button
      label="添加电脑"
      className="self-center"
      onPress={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
    />
  )
}
