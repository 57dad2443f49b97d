import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"

type Reply = Pick<OrchestrationMessage, "id" | "role" | "streaming" | "turnId">

const NO_PLANS: ReadonlySet<string> = new Set()

/**
 * What came of each turn that has ended, and can be copied, shared and checked: its last reply, and its plan, after which an
 * agent may only say "请过目".
 */
export const finalReplies = (
  messages: ReadonlyArray<Reply>,
  /** The turn that is still at work. */
  unsettledTurnId: string | null,
  /** The ids of the replies that say a plan. */
  plans: ReadonlySet<string> = NO_PLANS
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
