import type { ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import { VeskoraThreadActionError } from "@quarnix/contracts/product/threadActions"
import * as Effect from "effect/Effect"
import { Mailbox } from "../../mailbox/mailbox.ts"
import type { Computer } from "../computer.ts"
import { QuickDesk } from "../quick/quickDesk.ts"
import { isBusy } from "./commandEvents.ts"
import type { EventDraft } from "./eventLog.ts"
import { WORKBENCH } from "./seedConversations.ts"

/** No event of its own says this. Clients learn it from the list, which names the case of every conversation. */
const movedTo = (threadId: ThreadId, projectId: ProjectId, updatedAt: string): EventDraft => {
  const payload = { threadId, projectId, updatedAt }
  return { type: "thread.meta-updated", payload }
}

/** Files a conversation that belongs to no case in one. */
export const addToProject = (
  computer: Computer,
  { projectId, threadId }: { readonly threadId: ThreadId; readonly projectId: ProjectId }
) =>
  Effect.suspend(() => {
    const { orchestration } = computer
    const refuse = (reason: VeskoraThreadActionError["reason"], message: string) =>
      Effect.fail(new VeskoraThreadActionError({ reason, message }))
    if (!orchestration.projects.has(projectId)) return refuse("failed", "这个案件已经不在这台电脑上了。")
    const thread = orchestration.threads.get(threadId)
    if (thread === undefined) {
      const isHere = new QuickDesk(computer, new Mailbox(computer.store)).intoCase(threadId, projectId)
      return isHere ? Effect.succeed({}) : refuse("not_found", "会话不存在")
    }
    if (thread.projectId !== WORKBENCH) return refuse("already_in_project", "会话已在案件里")
    if (isBusy(thread)) return refuse("running", "会话运行中")
    const at = new Date().toISOString()
    orchestration.record([movedTo(threadId, projectId, at)], { commandId: null, at })
    return Effect.succeed({})
  })
