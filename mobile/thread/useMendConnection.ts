import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { useEnvironmentPresentation } from "../connection/computers/environments"
import { environmentCatalog } from "../connection/environmentCatalog"
import { useAtomCommand } from "../connection/useAtomCommand"

/** Tries at once to reach a computer, and takes it back from another phone. */
export const useMendConnection = (environmentId: EnvironmentId): (() => void) => {
  const connection = useEnvironmentPresentation(environmentId).presentation?.connection
  const reconnect = useAtomCommand(environmentCatalog.retryNow, "environment reconnect")
  const navigation = useNavigation()
  return () => {
    // Trying again does not help with expired credentials. The list of computers offers what does.
    if (connection?.phase === "error" && connection.blockedReason !== "replaced") {
      navigation.navigate("Connections")
    } else void reconnect(environmentId)
  }
}
