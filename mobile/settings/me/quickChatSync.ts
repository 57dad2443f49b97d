import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { executeAtomQuery } from "@quarnix/client-runtime/state/commands"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { isPhoneOffline } from "../../connection/away"
import { environmentPresentations } from "../../connection/computers/environments"
import { onceAtATime } from "../../connection/underWay"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { showAlert } from "../../platform/screen/alerts"
import { quickSyncStateAtom, requestQuickSync } from "../../quick-chat/sync/quickSync"
import { getQuickChatSyncDeliveryStatus } from "../../quick-chat/sync/quickSyncDelivery"
import { quickSyncStatus } from "./quickSyncStatus"
import { QUICK_SYNC_ALERT_TITLE, type QuickSyncComputerStatus, quickSyncFeedback } from "./quickSyncTexts"

/** How far the quick questions have come to each computer. Read anew after each synchronisation. */
export const quickSyncStatusesAtom = Atom.make((get) => {
  get(quickSyncStateAtom)
  const pairings = get(relayPairingsAtom)
  const computers = [...get(environmentPresentations.presentationsAtom)]
  return Effect.tryPromise(() =>
    Promise.all(
      computers.map(([id, { connection }]) =>
        quickSyncStatus(pairings?.get(id), getQuickChatSyncDeliveryStatus, {
          isAsleep: connection.phase !== "connected"
        })
      )
    )
  )
}).pipe(Atom.withLabel("mobile:quick-chat-sync:statuses"))

export const QUICK_SYNC = "sync quick questions"

/** Sends the quick questions to the computers, and then tells the user the result for those that `readStatuses` gives. */
export const syncAndTell = (
  title: string,
  readStatuses: () => Promise<ReadonlyArray<QuickSyncComputerStatus> | null>
): Promise<void | null> =>
  onceAtATime(QUICK_SYNC, async () => {
    const isDone = await requestQuickSync(true)
    const failure = isPhoneOffline() ? `${PHONE_OFFLINE}，联网后自动同步` : "同步没有成功，请稍后重试"
    const message = isDone ? quickSyncFeedback(await readStatuses()) : failure
    showAlert(title, message)
  })

export const syncQuickChats = (): Promise<void | null> =>
  syncAndTell(QUICK_SYNC_ALERT_TITLE, async () => {
    const read = await executeAtomQuery(appAtomRegistry, quickSyncStatusesAtom, { refresh: true })
    return AsyncResult.isSuccess(read) ? read.value : null
  })
