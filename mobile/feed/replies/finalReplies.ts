import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"

type Reply = Pick<OrchestrationMessage, "id" | "role" | "streaming" | "turnId">

/** The last reply of each turn that has ended: what came of it, and what can be copied, shared and checked. */
export const finalReplies = (
  messages: ReadonlyArray<Reply>,
  /** The turn that is still at work. */
  unsettledTurnId: string | null
): ReadonlySet<string> => {
  const lastOf = new Map<string, Reply>()
  for (const message of messages) {
    if (message.role === "assistant" && message.turnId !== null) lastOf.set(message.turnId, message)
  }
  return new Set(
    [...lastOf.values()]
      .filter(({ streaming, turnId }) => !streaming && turnId !== unsettledTurnId)
      .map(({ id }) => id)
  )
}
