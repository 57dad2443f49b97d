import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useCallback } from "react"
import { environmentCatalog } from "../connection/environmentCatalog"
import { useAtomCommand } from "../connection/useAtomCommand"
import { useEnvironments } from "../connection/computers/environments"
import { connectPairingUrl, updateBearerConnection } from "./pairingCommands"

/** What the user can change of a saved computer. */
export interface ComputerChange {
  readonly label: string
  readonly displayUrl: string
}

/** Adds, changes, reconnects and removes computers. Nothing here rejects: the results say how it ended. */
export const useConnectionController = () => {
  const update = useAtomCommand(updateBearerConnection, { reportFailure: false })
  return {
    connectedEnvironments: useEnvironments().environments,
    connectPairingUrl: useAtomCommand(connectPairingUrl, { reportFailure: false }),
    removeEnvironment: useAtomCommand(environmentCatalog.remove, "environment remove"),
    retryEnvironment: useAtomCommand(environmentCatalog.retryNow, "environment retry"),
    updateEnvironment: useCallback(
      (environmentId: EnvironmentId, { displayUrl, label }: ComputerChange) =>
        update({ environmentId, label, httpBaseUrl: displayUrl }),
      [update]
    )
  }
}
