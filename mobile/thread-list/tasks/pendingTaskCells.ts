import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Atom from "effect/reactivity/Atom"
import { mapsEqual } from "../../connection/computers/environmentPresentation"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { isNewTaskDraftKey } from "../../outbox/drafts/draftKeys"
import { flattenQueuedThreadMessages } from "../../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../../outbox/queue/threadOutboxManager"
import { buildPendingNewTasks, type PendingNewTask } from "./pendingNewTasks"

/** Drafts with only what the lists show: typing in a conversation, or a question to the phone itself, must not redraw them. */
const newTaskDraftsAtom = Atom.make(
  (get) =>
    new Map(
      Object.entries(get(composerDraftsAtom)).filter(
        ([key, { project }]) => project !== undefined && isNewTaskDraftKey(key)
      )
    )
).pipe(Atom.withEquality(mapsEqual), Atom.withLabel("mobile:new-task-drafts"))

const pendingNewTasksAtom = Atom.make((get) =>
  buildPendingNewTasks({
    queuedMessages: flattenQueuedThreadMessages(get(queuedMessagesAtom)),
    drafts: Object.fromEntries(get(newTaskDraftsAtom))
  })
).pipe(Atom.withLabel("mobile:pending-new-tasks"))

export const usePendingNewTasks = (): ReadonlyArray<PendingNewTask> => useAtomValue(pendingNewTasksAtom)

/** The unsent tasks of a case, which wait for its computer. */
export const useWaitingTasksOfCase = ({
  environmentId,
  projectId
}: ScopedProjectRef): ReadonlyArray<PendingNewTask> =>
  usePendingNewTasks().filter(
    (task) => task.kind === "pending" && task.environmentId === environmentId && task.projectId === projectId
  )
