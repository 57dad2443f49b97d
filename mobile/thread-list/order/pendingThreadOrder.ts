import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import * as Atom from "effect/reactivity/Atom"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { queuedThreadKeysAtom } from "../../outbox/queue/threadOutbox"
import { perhapsCapableComputersAtom } from "../actions/threadCapabilities"
import { getThreadListV2OrderedSection, type ShelfRules } from "../sections/threadSections"
import { type PendingThreadOrder, reconcilePendingThreadOrder } from "./pendingOrder"
import type { OrderedSection } from "./threadMoves"

/** The order of a move that the computers do not show yet. There is one at most. */
export const pendingThreadOrderAtom = Atom.make<PendingThreadOrder | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:pending-thread-order")
)

/** While a conversation is being moved, no other is. */
export const threadDropBusyAtom = Atom.make(false).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:thread-drop-busy")
)

const { threadShellsAtom } = environmentThreadShells

/** What decides which conversations are snoozed or settled, apart from the time. */
export const shelfRulesAtom = Atom.make((get): Omit<ShelfRules, "now"> => ({
  settlementEnvironmentIds: get(perhapsCapableComputersAtom("threadSettlement")),
  snoozeEnvironmentIds: get(perhapsCapableComputersAtom("threadSnooze")),
  queuedThreadKeys: get(queuedThreadKeysAtom)
})).pipe(Atom.withLabel("mobile:shelf-rules"))

/** A section as the computers have it. */
export const reportedSection = (section: OrderedSection): ReadonlyArray<ScopedThreadShell> =>
  getThreadListV2OrderedSection({
    ...appAtomRegistry.get(shelfRulesAtom),
    threads: appAtomRegistry.get(threadShellsAtom),
    section,
    now: new Date().toISOString()
  })

let recheck: (() => void) | null = null

/** Shows an order until the computers show it too, or anything else happens in its section. */
export const beginPendingThreadOrder = (order: PendingThreadOrder) => {
  const end = () => {
    if (recheck !== check) return
    recheck = null
    for (const stop of stops) stop()
    appAtomRegistry.set(pendingThreadOrderAtom, null)
  }
  const check = () => {
    const shown = appAtomRegistry.get(pendingThreadOrderAtom)
    if (recheck !== check || shown === null) return
    const next = reconcilePendingThreadOrder(shown, reportedSection(shown.section))
    if (next === null) end()
    else appAtomRegistry.set(pendingThreadOrderAtom, next)
  }
  recheck = check
  appAtomRegistry.set(pendingThreadOrderAtom, order)
  const stops = [
    appAtomRegistry.subscribe(threadShellsAtom, check),
    appAtomRegistry.subscribe(shelfRulesAtom, check)
  ]
  return {
    isPending: () => {
      check()
      return recheck === check
    },
    /** Every command of the move was accepted. */
    complete: () => {
      if (recheck !== check) return
      appAtomRegistry.update(pendingThreadOrderAtom, (shown) => shown && { ...shown, commandsComplete: true })
      check()
    },
    cancel: end
  }
}

/** Checks it first: a section also changes with time alone, when a conversation wakes. */
export const getPendingThreadOrder = (): PendingThreadOrder | null => {
  recheck?.()
  return appAtomRegistry.get(pendingThreadOrderAtom)
}
