import type { TurnId } from "@quarnix/contracts/identifiers"
import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { isImportedAgentSessionMessageId } from "@quarnix/contracts/workspace/agentSessions"
import { compareText } from "@quarnix/shared/compareText"
import { compareDateTimeStrings } from "./compareDateTimeStrings.ts"

const byAge = (a: OrchestrationMessage, b: OrchestrationMessage) =>
  compareDateTimeStrings(a.createdAt, b.createdAt) || compareText(a.id, b.id)

/**
 * What stays of a thread's messages when it goes back to its first `turnCount` turns. Messages that name no turn are
 * told apart by their number: each turn has one question and one answer, and the earliest belong to the turns that
 * stay. That holds only when all messages since the start are there.
 */
export const retainMessagesAfterRevert = (
  messages: ReadonlyArray<OrchestrationMessage>,
  keptTurns: ReadonlySet<TurnId>,
  turnCount: number
): ReadonlyArray<OrchestrationMessage> => {
  const kept = new Set(
    messages.filter(
      ({ id, role, turnId }) =>
        role === "system" || isImportedAgentSessionMessageId(id) || (turnId !== null && keptTurns.has(turnId))
    )
  )
  for (const role of ["user", "assistant"] as const) {
    const own = messages.filter((message) => message.role === role)
    const counted = own.filter((message) => kept.has(message) && !isImportedAgentSessionMessageId(message.id))
    own
      .filter((message) => message.turnId === null && !kept.has(message))
      .toSorted(byAge)
      .slice(0, Math.max(0, turnCount - counted.length))
      .forEach((message) => kept.add(message))
  }
  return messages.filter((message) => kept.has(message))
}
