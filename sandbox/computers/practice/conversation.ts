import { MessageId, ProjectId, ThreadId, TurnId } from "@quarnix/contracts/identifiers"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import type { EventDraft } from "../eventLog.ts"
import { AGENT_INSTANCE } from "../serverConfig.ts"

export const DEFAULT_MODEL: ModelSelection = { instanceId: AGENT_INSTANCE, model: "wulan-pro" }

/** A question and what the agent answered. */
export interface PastTurn {
  readonly question: string
  readonly answer: string
}

export const threadDrafts = (
  threadId: ThreadId,
  projectId: ProjectId,
  title: string,
  at: string
): ReadonlyArray<EventDraft> => [
  {
    type: "thread.created",
    payload: {
      threadId,
      projectId,
      title,
      modelSelection: DEFAULT_MODEL,
      runtimeMode: "full-access",
      interactionMode: "default",
      branch: null,
      worktreePath: null,
      createdAt: at,
      updatedAt: at
    }
  }
]

export const turnDrafts = (
  threadId: ThreadId,
  turnId: TurnId,
  { question, answer }: PastTurn,
  asked: string,
  answered: string
): ReadonlyArray<EventDraft> => {
  const message = (role: "user" | "assistant", text: string, at: string): EventDraft => ({
    type: "thread.message-sent",
    payload: {
      threadId,
      messageId: MessageId.make(`${turnId}-${role}`),
      role,
      text,
      turnId,
      streaming: false,
      createdAt: at,
      updatedAt: at
    }
  })
  return [message("user", question, asked), message("assistant", answer, answered)]
}
