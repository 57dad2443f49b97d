import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { tabEnvironmentsAtom } from "../../connection/computers/tabEnvironments"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import {
  getQuickChatSyncDeliveryStatus,
  quickSyncDeliveryAtom
} from "../../quick-chat/sync/quickSyncDelivery"
import { syncAndTell } from "../../settings/me/quickChatSync"
import { quickSyncStatus } from "../../settings/me/quickSyncStatus"
import { buildToolsSyncSummary, type ToolsSyncComputer } from "./toolsSyncSummary"

/** Null until the pairings have been read. */
export const toolsSyncAtom = Atom.make((get) => {
  const pairings = get(relayPairingsAtom)
  return (
    pairings &&
    buildToolsSyncSummary({
      ...get(tabEnvironmentsAtom),
      pairings,
      pendingFor: (did) => get(quickSyncDeliveryAtom(did)).value?.pendingCount ?? 0
    })
  )
}).pipe(Atom.withLabel("mobile:tools-sync"))

/** Brings the conversations to the computers now, and tells the user how far this one is. */
export const syncComputer = ({ environmentId, label, online }: ToolsSyncComputer): Promise<void | null> =>
  syncAndTell(label, async () => {
    const pairing = appAtomRegistry.get(relayPairingsAtom)?.get(environmentId)
    const isAsleep = !online
    const status = await quickSyncStatus(pairing, getQuickChatSyncDeliveryStatus, { isAsleep }).catch(
      () => null
    )
    return status && [status]
  })
