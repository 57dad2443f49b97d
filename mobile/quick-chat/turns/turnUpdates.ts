import type { QuickStoredTurn } from "../store/quickConversations"

/** The current state of a turn. While it runs, use this `status` and not the one in its answer. */
export type QuickTurnUpdate = QuickStoredTurn

type Listener = (update: QuickTurnUpdate) => void

const latest = new Map<string, QuickTurnUpdate>()
const listeners = new Map<string, Set<Listener>>()

/** The state of the answer that is being written in a conversation. Undefined if there is none. */
export const getQuickTurnUpdate = (conversationId: string): QuickTurnUpdate | undefined =>
  latest.get(conversationId)

/** Calls the listener with each piece of an answer, and once with its end. Returns what ends the subscription. */
export const subscribeQuickTurnUpdates = (conversationId: string, listener: Listener): (() => void) => {
  const ofConversation = listeners.get(conversationId) ?? new Set()
  listeners.set(conversationId, ofConversation.add(listener))
  return () => {
    ofConversation.delete(listener)
    if (ofConversation.size === 0 && listeners.get(conversationId) === ofConversation) {
      listeners.delete(conversationId)
    }
  }
}

/** Only whoever runs the turn may call this. */
export const publishQuickTurn = (update: QuickTurnUpdate): void => {
  const { conversationId } = update.turn
  if (update.status === "running") latest.set(conversationId, update)
  else latest.delete(conversationId)
  for (const listener of listeners.get(conversationId) ?? []) listener(update)
}
