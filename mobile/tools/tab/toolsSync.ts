import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { tabEnvironmentsAtom } from "../../connection/computers/tabEnvironments"
import { onceAtATime } from "../../connection/underWay"
import { requestQuickSync } from "../../mailbox/quick/quickSync"
import { getQuickChatSyncDeliveryStatus, quickSyncDeliveryAtom } from "../../mailbox/quick/quickSyncDelivery"
import { relayPairingsAtom } from "../../persistence/relayPairings"
import { showAlert } from "../../platform/screen/alerts"
import { QUICK_SYNC } from "../../settings/me/quickChatSync"
import { quickSyncStatus } from "../../settings/me/quickSyncStatus"
import { quickSyncFeedback } from "../../settings/me/quickSyncTexts"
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
export const syncComputer = ({ environmentId, label }: ToolsSyncComputer): Promise<void | null> =>
  onceAtATime(QUICK_SYNC, async () => {
    await requestQuickSync(true)
    const pairing = appAtomRegistry.get(relayPairingsAtom)?.get(environmentId)
    const status = await quickSyncStatus(pairing, getQuickChatSyncDeliveryStatus).catch(() => null)
    showAlert(label, quickSyncFeedback(status && [status]), [{ text: "知道了" }])
  })
