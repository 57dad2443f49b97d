import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { latestAnswer } from "../../connection/cachedQuery"
import { assistantOf } from "../records/assistantAnswers"
import { type AnyOperation, isApproval } from "./callComputer"
import { mayBeDone, type QueuedOfflineCommand } from "./commandOutbox"

/**
 * Whether a card stands as it was decided, though its computer has refused to do that. Somebody was faster elsewhere, or the
 * computer has done it before and does not know the command again.
 */
export const isAsDecided = async (command: QueuedOfflineCommand): Promise<boolean> => {
  const { op, payload } = command as AnyOperation
  if (op !== "assistant.decide") return false
  // Where the lawyer had chosen something on it, that may have been approved otherwise.
  if (isApproval(payload) && payload.patch !== undefined) return false
  const answer = await latestAnswer(assistantOf(EnvironmentId.make(command.environmentId)))
  if (answer === null) return false
  const isApproved = [...answer.doing, ...answer.doneToday].some(({ id }) => id === payload.cardId)
  // What was turned down, put off or undone is in neither list. If it waits there all the same, she sees it.
  return isApproval(payload) ? isApproved : mayBeDone(command) && !isApproved
}
