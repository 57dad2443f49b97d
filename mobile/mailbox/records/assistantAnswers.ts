import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { createCachedQuery } from "../../connection/cachedQuery"
import { supportsAssistant } from "../../connection/computers/assistantSupport"
import { SNAPSHOT_KEY, storedAssistant } from "./syncedRecords"

const snapshotAtom = createCachedQuery({
  method: WS_METHODS.veskoraAssistantSnapshot,
  stored: storedAssistant,
  isOffered: supportsAssistant,
  cacheKey: () => SNAPSHOT_KEY
})

/** The latest answer of a computer's steward, without what was decided since. */
export const assistantOf = (environmentId: EnvironmentId) => snapshotAtom({ environmentId, input: {} })
