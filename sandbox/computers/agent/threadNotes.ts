import { EventId, type ThreadId, type TurnId } from "@quarnix/contracts/identifiers"
import type {
  OrchestrationSession,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"
import { randomUUID } from "node:crypto"
import type { EventDraft } from "../orchestration/eventLog.ts"
import type { Orchestration } from "../orchestration/orchestration.ts"
import { AGENT_INSTANCE } from "./agentProvider.ts"

/** What an agent writes down in one thread. Nothing is written once the thread has been deleted. */
export class ThreadNotes {
  readonly threadId: ThreadId
  readonly #orchestration: Orchestration

  constructor(orchestration: Orchestration, threadId: ThreadId) {
    this.#orchestration = orchestration
    this.threadId = threadId
  }

  get thread() {
    return this.#orchestration.threads.get(this.threadId)
  }

  record(...drafts: ReadonlyArray<EventDraft>): void {
    if (this.thread === undefined || drafts.length === 0) return
    this.#orchestration.record(drafts, { commandId: null, at: new Date().toISOString() })
  }

  session(change: Pick<OrchestrationSession, "status"> & Partial<OrchestrationSession>): void {
    const session: OrchestrationSession = {
      threadId: this.threadId,
      providerName: "梧岚助理",
      providerInstanceId: AGENT_INSTANCE,
      runtimeMode: this.thread?.runtimeMode ?? "full-access",
      activeTurnId: null,
      lastError: null,
      updatedAt: new Date().toISOString(),
      ...change
    }
    this.record({ type: "thread.session-set", payload: { threadId: this.threadId, session } })
  }

  activity(
    turnId: TurnId | null,
    entry: Pick<OrchestrationThreadActivity, "tone" | "kind" | "summary" | "payload">
  ): void {
    const last = this.thread?.activities.at(-1)?.sequence ?? 0
    this.record({
      type: "thread.activity-appended",
      payload: {
        threadId: this.threadId,
        activity: {
          id: EventId.make(randomUUID()),
          ...entry,
          turnId,
          sequence: last + 1,
          createdAt: new Date().toISOString()
        }
      }
    })
  }
}
