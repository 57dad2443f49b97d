import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import type { ThreadFeedActivity } from "./feedActivity"

export interface MessageEntry {
  readonly type: "message"
  readonly id: string
  readonly createdAt: string
  readonly message: OrchestrationMessage
  /** Set for a message that is not in the thread yet. */
  readonly pendingMessage?: QueuedThreadMessage
  /** True for a pending message that the computer has, and will soon show in the thread. */
  readonly acknowledged?: boolean
  /** True for an answer that holds the agent's plan. It stays in view when its turn is folded. */
  readonly hasPlan?: boolean
}

/** Steps of one turn with no message between them. */
export interface ActivityGroupEntry {
  readonly type: "activity-group"
  readonly id: string
  readonly createdAt: string
  readonly turnId: string | null
  /** At least one. */
  readonly activities: ReadonlyArray<ThreadFeedActivity>
}

/** A message, or a group of steps, in the order of the thread. */
export type ThreadFeedEntry = MessageEntry | ActivityGroupEntry
