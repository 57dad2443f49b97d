import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraAssistantMessage } from "@quarnix/contracts/product/assistantSnapshot"
import { latestAnswer } from "../../connection/cachedQuery"
import { CLOCKS_DIFFER_MS } from "../../connection/moments"
import { assistantOf } from "../records/assistantAnswers"
import { isApproval } from "./callComputer"
import { operationOf } from "./operation"
import type { QueuedOfflineCommand } from "./queuedCommand"

/**
 * A question that a computer took from its mailbox has the time of the computer's clock, which may be minutes behind. If the
 * same words were said longer ago than this, that was another question: lawyers ask some of them every morning.
 */
const LONGEST_BEHIND_MS = 60 * 60_000

/** Whether the steward already has a question that was sent without an answer. It must not work on the same question twice. */
export const lookAtQuestions = async (command: QueuedOfflineCommand): Promise<"there" | "missing" | null> => {
  const { op, payload } = operationOf(command)
  if (op !== "assistant.sendPrompt") return "missing"
  const answer = await latestAnswer(assistantOf(EnvironmentId.make(command.environmentId)))
  if (answer === null) return null
  const { historyDays, messages = [] } = answer
  const askedAt = Date.parse(command.createdAt)
  const earliest = askedAt - (command.state === "taken" ? LONGEST_BEHIND_MS : CLOCKS_DIFFER_MS)
  const isIt = ({ content, createdAt, role }: VeskoraAssistantMessage) =>
    role === "user" &&
    content.trim() === payload.text.trim() &&
    // A message whose time cannot be read is taken for the one that was sent.
    !(Date.parse(createdAt) < earliest)
  if (messages.some(isIt)) return "there"
  // A question that the computer took days ago may no longer be in its list.
  const reachesBack =
    !historyDays?.length || messages.some(({ createdAt }) => Date.parse(createdAt) < askedAt)
  return command.state === "taken" && !reachesBack ? "there" : "missing"
}

/**
 * Whether a card stands as it was decided, though its computer has refused to do that. Somebody was faster elsewhere, or the
 * computer has done it before and does not know the command again.
 */
export const isAsDecided = async (command: QueuedOfflineCommand): Promise<boolean> => {
  const { op, payload } = operationOf(command)
  if (op !== "assistant.decide") return false
  // If the lawyer had made choices on the card, it may have been approved with other ones.
  if (isApproval(payload) && payload.patch !== undefined) return false
  const answer = await latestAnswer(assistantOf(EnvironmentId.make(command.environmentId)))
  if (answer === null) return false
  const isApproved = [...answer.doing, ...answer.doneToday].some(({ id }) => id === payload.cardId)
  // A card that was declined, put off or undone is in neither list. If it is still waiting there, the lawyer sees it.
  return isApproval(payload) ? isApproved : command.isAsked === true && !isApproved
}
