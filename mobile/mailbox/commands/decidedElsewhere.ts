import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { latestAnswers } from "../../connection/cachedQuery"
import { assistantOf } from "../records/assistantAnswers"
import { type AnyOperation, isApproval } from "./callComputer"
import type { QueuedOfflineCommand } from "./commandOutbox"

/**
 * Whether a card is approved all the same, though its computer has refused to do that: somebody was faster elsewhere. Where
 * the lawyer had chosen something on it, that may have been approved otherwise.
 */
export const isApprovedElsewhere = async (command: QueuedOfflineCommand): Promise<boolean> => {
  const { op, payload } = command as AnyOperation
  if (op !== "assistant.decide" || !isApproval(payload) || payload.patch !== undefined) return false
  const cell = assistantOf(EnvironmentId.make(command.environmentId))
  await latestAnswers([cell])
  const { answer, isFromCache } = appAtomRegistry.get(cell)
  if (answer === null || isFromCache) return false
  return [...answer.doing, ...answer.doneToday].some(({ id }) => id === payload.cardId)
}
