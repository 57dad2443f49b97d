import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { executeAtomQuery } from "@quarnix/client-runtime/state/commands"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { environmentPresentations } from "../../connection/computers/environments"
import { onceAtATime } from "../../connection/underWay"
import { relayPairingsAtom } from "../../persistence/relayPairings"
import { showAlert } from "../../platform/screen/alerts"
import { type QuickChatDelivery, quickSyncStatus } from "./quickSyncStatus"
import { QUICK_SYNC_ALERT_TITLE, quickSyncFeedback } from "./quickSyncTexts"

/** The service that brings quick questions to the computers. It is another object after each of its cycles. */
export interface QuickChatSync {
  readonly running: boolean
  readonly lastCompletedAt: string | null
  readonly deliveryTo: (did: string) => Promise<QuickChatDelivery>
  /** Runs a cycle that also asks what the computers have received. */
  readonly request: () => Promise<void>
}

/** Null while there are no quick questions that could wait. */
export const quickChatSyncAtom = Atom.make<QuickChatSync | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:quick-chat-sync")
)

/** Read anew after each cycle, in the order of the computers. */
export const quickSyncStatusesAtom = Atom.make((get) => {
  const sync = get(quickChatSyncAtom)
  const pairings = get(relayPairingsAtom)
  const computers = [...get(environmentPresentations.presentationsAtom).keys()]
  return Effect.tryPromise(async () =>
    sync === null
      ? []
      : Promise.all(computers.map((id) => quickSyncStatus(pairings?.get(id), sync.deliveryTo)))
  )
}).pipe(Atom.withLabel("mobile:quick-chat-sync:statuses"))

export const QUICK_SYNC = "sync quick questions"

/** Brings the quick questions to the computers, and tells the user how far they came. */
export const syncQuickChats = (): Promise<void | null> =>
  onceAtATime(QUICK_SYNC, async () => {
    const sync = appAtomRegistry.get(quickChatSyncAtom)
    if (sync === null) return
    const message = await sync.request().then(
      async () => {
        const read = await executeAtomQuery(appAtomRegistry, quickSyncStatusesAtom, { refresh: true })
        return quickSyncFeedback(AsyncResult.isSuccess(read) ? read.value : null)
      },
      (error: unknown) => {
        console.warn("[quick-chat] manual sync failed", safeErrorLogAttributes(error))
        return "同步没有成功，请稍后重试"
      }
    )
    showAlert(QUICK_SYNC_ALERT_TITLE, message, [{ text: "知道了" }])
  })
