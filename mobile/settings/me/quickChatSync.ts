import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { executeAtomQuery } from "@quarnix/client-runtime/state/commands"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { environmentPresentations } from "../../connection/computers/environments"
import { onceAtATime } from "../../connection/underWay"
import { quickSyncStateAtom, requestQuickSync } from "../../mailbox/quick/quickSync"
import { getQuickChatSyncDeliveryStatus } from "../../mailbox/quick/quickSyncDelivery"
import { relayPairingsAtom } from "../../persistence/relayPairings"
import { showAlert } from "../../platform/screen/alerts"
import { quickSyncStatus } from "./quickSyncStatus"
import { QUICK_SYNC_ALERT_TITLE, quickSyncFeedback } from "./quickSyncTexts"

/** Read anew after each synchronisation, in the order of the computers. */
export const quickSyncStatusesAtom = Atom.make((get) => {
  get(quickSyncStateAtom)
  const pairings = get(relayPairingsAtom)
  const computers = [...get(environmentPresentations.presentationsAtom).keys()]
  return Effect.tryPromise(() =>
    Promise.all(computers.map((id) => quickSyncStatus(pairings?.get(id), getQuickChatSyncDeliveryStatus)))
  )
}).pipe(Atom.withLabel("mobile:quick-chat-sync:statuses"))

export const QUICK_SYNC = "sync quick questions"

/** Brings the quick questions to the computers, and tells the user how far they came. */
export const syncQuickChats = (): Promise<void | null> =>
  onceAtATime(QUICK_SYNC, async () => {
    await requestQuickSync(true)
    const read = await executeAtomQuery(appAtomRegistry, quickSyncStatusesAtom, { refresh: true })
    const message = quickSyncFeedback(AsyncResult.isSuccess(read) ? read.value : null)
    showAlert(QUICK_SYNC_ALERT_TITLE, message, [{ text: "知道了" }])
  })
