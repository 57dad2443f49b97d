import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { createCachedQuery } from "../../connection/cachedQuery"
import type { ListedDates } from "./listedDates"
import { SNAPSHOT_KEY, storedWorkbench } from "./syncedRecords"

export const supportsWorkbench = (capabilities: ExecutionEnvironmentCapabilities): boolean =>
  (capabilities.veskoraWorkbench?.version ?? 0) >= 1

const snapshotAtom = createCachedQuery({
  method: WS_METHODS.veskoraWorkbenchSnapshot,
  stored: storedWorkbench,
  isOffered: supportsWorkbench,
  cacheKey: () => SNAPSHOT_KEY
})

/** The latest answer of a computer on its dates and to-dos. */
export const workbenchOf = (environmentId: EnvironmentId) => snapshotAtom({ environmentId, input: {} })

/** The dates and to-dos in that answer. */
export const datesOf = (environmentId: string): ListedDates =>
  appAtomRegistry.get(workbenchOf(EnvironmentId.make(environmentId))).answer ?? { events: [], tasks: [] }
