import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { workspaceEnvironmentsAtom } from "../../connection/computers/environments"
import { environmentCatalog } from "../../connection/environmentCatalog"

/**
 * For who doubts that a list is up to date: reaches for every computer anew, also where the connection seems to stand.
 * One that another phone has taken over is taken back on purpose, not by the way.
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
