import { CommandId, EnvironmentId, MessageId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import type { QueuedThreadMessage } from "./queuedThreadMessage"

/** A message as the composer would queue it. `id` names it, and `second` is when it was sent. */
export const queuedMessage = (
  id: string,
  more: Partial<QueuedThreadMessage> = {},
  second = 0
): QueuedThreadMessage => ({
  environmentId: EnvironmentId.make("office"),
  threadId: ThreadId.make("thread"),
  messageId: MessageId.make(id),
  commandId: CommandId.make(`command-${id}`),
  text: id,
  attachments: [],
  createdAt: new Date(Date.UTC(2026, 2, 2, 9, 0, second)).toISOString(),
  ...more
})

/** A task that has no thread yet. */
export const queuedTask = (id: string, more: Partial<QueuedThreadMessage> = {}): QueuedThreadMessage =>
  queuedMessage(id, {
    threadId: ThreadId.make(`thread-of-${id}`),
    modelSelection: { instanceId: ProviderInstanceId.make("codex"), model: "m" },
    creation: {
      projectId: ProjectId.make("case"),
      projectTitle: "张伟案",
      workspaceMode: "local",
      branch: null,
      worktreePath: null
    },
    ...more
  })
