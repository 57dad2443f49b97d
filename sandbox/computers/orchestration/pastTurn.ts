import { CheckpointRef, EventId, MessageId, type ThreadId, TurnId } from "@quarnix/contracts/identifiers"
import type { ChatAttachment } from "@quarnix/contracts/orchestration/turnInputs"
import { AGENT_INSTANCE } from "../agent/agentProvider.ts"
import { READ_MATERIAL, toolActivity } from "../agent/tools.ts"
import type { PastStep, PastTurn } from "../practice/practiceCase.ts"
import type { EventDraft } from "./eventLog.ts"

export const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS

/** Something that happened in the past, with what it left in the log. */
export interface PastMoment {
  readonly at: number
  readonly drafts: ReadonlyArray<EventDraft>
}

export const isoTime = (at: number) => new Date(at).toISOString()

interface TurnToRecord {
  readonly threadId: ThreadId
  /** From 1. */
  readonly count: number
  readonly turn: PastTurn
  readonly attachments?: ReadonlyArray<ChatAttachment>
  readonly asked: number
  readonly answered?: number
  /** Puts the dates into a text. */
  readonly dated?: (text: string) => string
}

/** The agent's session while a turn runs, and once it rests. */
const sessionSet = (
  threadId: ThreadId,
  status: "ready" | "running" | NonNullable<PastTurn["brokenOff"]>,
  activeTurnId: TurnId | null,
  at: number
): EventDraft => ({
  type: "thread.session-set",
  payload: {
    threadId,
    session: {
      threadId,
      status,
      providerName: "梧岚助理",
      providerInstanceId: AGENT_INSTANCE,
      runtimeMode: "full-access",
      activeTurnId,
      lastError: status === "error" ? "模型服务暂时没有响应，请稍后重试。" : null,
      updatedAt: isoTime(at)
    }
  }
})

export const pastTurn = ({
  asked,
  answered = asked + 2 * MINUTE_MS,
  attachments = [],
  count,
  dated = String,
  threadId,
  turn: { answer, ask, brokenOff, meta, read, steps = [], waited = 0 }
}: TurnToRecord): ReadonlyArray<PastMoment> => {
  const turnId = TurnId.make(`${threadId}-turn-${count}`)
  /** A turn without steps leaves only its messages in the log, and nothing about the agent's session. */
  const ending = brokenOff ?? (steps.length > 0 ? "ready" : null)
  const message = (role: "user" | "assistant", text: string, at: number, writtenAt = at): EventDraft => ({
    type: "thread.message-sent",
    payload: {
      threadId,
      messageId: MessageId.make(`${turnId}-${role}`),
      role,
      text: dated(text),
      ...(role === "user" && attachments.length > 0 ? { attachments } : {}),
      ...(role === "assistant" && meta !== undefined ? { veskora: meta } : {}),
      turnId: role === "user" ? null : turnId,
      streaming: false,
      createdAt: isoTime(writtenAt),
      updatedAt: isoTime(at)
    }
  })
  const reading: ReadonlyArray<PastStep> =
    read === undefined ? [] : [toolActivity(READ_MATERIAL, `${turnId}-read`, "completed", `已阅读：${read}`)]
  const work = [...reading, ...steps].map((step, index): EventDraft => ({
    type: "thread.activity-appended",
    payload: {
      threadId,
      activity: {
        ...step,
        id: EventId.make(`${turnId}-step-${index}`),
        turnId,
        sequence: 100 * count + index,
        createdAt: isoTime(asked + MINUTE_MS + index)
      }
    }
  }))
  return [
    {
      at: asked,
      drafts: [
        message("user", ask, asked, asked - waited * HOUR_MS),
        ...(ending === null ? [] : [sessionSet(threadId, "running", turnId, asked)])
      ]
    },
    {
      at: answered,
      drafts: [
        ...work,
        message("assistant", answer, answered),
        {
          type: "thread.turn-diff-completed",
          payload: {
            threadId,
            turnId,
            checkpointTurnCount: count,
            checkpointRef: CheckpointRef.make(`${threadId}/${count}`),
            status: "ready",
            files: [],
            assistantMessageId: MessageId.make(`${turnId}-assistant`),
            completedAt: isoTime(answered)
          }
        },
        ...(ending === null ? [] : [sessionSet(threadId, ending, null, answered)])
      ]
    }
  ]
}
