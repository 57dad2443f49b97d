import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"

type Reply = Pick<OrchestrationMessage, "id" | "role" | "streaming" | "turnId">

/**
 * The replies that can be copied, shared and checked. Of each turn that has ended, these are the last reply and the plan, because
 * the agent may go on after a plan only to say "请过目".
 */
export const finalReplies = (
  messages: ReadonlyArray<Reply>,
  /** The turn that is still at work. */
  unsettledTurnId: string | null,
  /** The ids of the replies that say a plan. */
  plans: ReadonlySet<string> = new Set()
): ReadonlySet<string> => {
  const lastOf = new Map<string, Reply>()
  for (const message of messages) {
    if (message.role === "assistant" && message.turnId !== null) lastOf.set(message.turnId, message)
  }
  const results = new Set(lastOf.values())
  return new Set(
    messages
      .filter((message) => results.has(message) || plans.has(message.id))
      .filter(({ streaming, turnId }) => !streaming && turnId !== unsettledTurnId)
      .map(({ id }) => id)
  )
}
