import { useAtomValue } from "@effect/atom-react/Hooks"
import * as Atom from "effect/reactivity/Atom"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { flattenQueuedThreadMessages } from "../../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../../outbox/queue/threadOutbox"
import { buildPendingNewTasks, type PendingNewTask } from "./pendingNewTasks"

const pendingNewTasksAtom = Atom.make((get) =>
  buildPendingNewTasks({
    queuedMessages: flattenQueuedThreadMessages(get(queuedMessagesAtom)),
    drafts: get(composerDraftsAtom)
  })
).pipe(Atom.withLabel("mobile:pending-new-tasks"))

export const usePendingNewTasks = (): ReadonlyArray<PendingNewTask> => useAtomValue(pendingNewTasksAtom)
