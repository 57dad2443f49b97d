import type {
  OrchestrationLatestTurn,
  OrchestrationMessage,
  OrchestrationSession,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"
import * as Predicate from "effect/Predicate"
import { isSessionRunning } from "./activeWork"

/** Whether a message is the command "/compact", which has the agent shorten what it remembers. */
export const isCompactRequest = ({ attachments = [], text }: CompactRequest): boolean =>
  text.trim().toLowerCase() === "/compact" && attachments.length === 0

interface CompactRequest {
  readonly text: string
  readonly attachments?: ReadonlyArray<unknown> | undefined
}

interface Work {
  readonly session: OrchestrationSession | null
  readonly latestTurn: OrchestrationLatestTurn | null
  readonly messages: ReadonlyArray<OrchestrationMessage>
  readonly activities: ReadonlyArray<OrchestrationThreadActivity>
}

const ENDINGS: ReadonlyArray<string> = ["context-compaction", "provider.turn.start.failed"]

/** Whether the agent is shortening what it remembers right now. */
export const isCompacting = ({ activities, latestTurn, messages, session }: Work): boolean => {
  if (latestTurn === null || !isSessionRunning(session)) return false
  const request = messages.findLast((message) => message.role === "user" && isCompactRequest(message))
  if (request === undefined || request.createdAt < latestTurn.requestedAt) return false
  if (request.createdAt === latestTurn.requestedAt && latestTurn.state !== "running") return false
  return !activities.some(
    ({ kind, payload }) =>
      ENDINGS.includes(kind) && Predicate.isObject(payload) && payload["requestId"] === request.id
  )
}
