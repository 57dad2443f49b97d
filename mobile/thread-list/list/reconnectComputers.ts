import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { workspaceEnvironmentsAtom } from "../../connection/computers/environments"
import { environmentCatalog } from "../../connection/environmentCatalog"

/**
 * Connects to every computer anew, even where the connection seems to work: the user doubts that the list is current.
 * Computers that another phone has taken over are left alone, because taking one back is a decision of its own.
 */
export const reconnectComputers = (): Promise<unknown> =>
  Promise.all(
    appAtomRegistry
      .get(workspaceEnvironmentsAtom)
      .filter(({ connectionBlockedReason }) => connectionBlockedReason !== "replaced")
      .map(({ environmentId }) =>
        runAtomCommand(appAtomRegistry, environmentCatalog.retryNow, environmentId, { reportFailure: false })
      )
  )
