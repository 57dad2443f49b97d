import { getAccountUserId } from "../../account/accountSession"

// An answer is only ever written by this process: what an earlier one left unfinished is stopped when the file is opened.

const running = new Set<string>()

export const setQuickTurnRunning = (conversationId: string, isRunning: boolean): void => {
  if (isRunning) running.add(conversationId)
  else running.delete(conversationId)
}

/** Whether an answer is being written in a conversation. True even before anything of the turn is stored. */
export const hasRunningQuickTurn = (conversationId: string): boolean =>
  getAccountUserId() !== null && running.has(conversationId)
