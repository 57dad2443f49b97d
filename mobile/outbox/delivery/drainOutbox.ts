import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { recordIn } from "@quarnix/client-runtime/state/places"
import { arrayElementsEqual, projectKey } from "@quarnix/client-runtime/state/scopedKeys"
import { logFailure } from "@quarnix/shared/logFailure"
import * as Atom from "effect/reactivity/Atom"
import { caseTitle } from "../../connection/environmentProjects"
import { serverEnvironment } from "../../connection/environmentServers"
import { environmentShell } from "../../connection/environmentShells"
import { isCaseGoneAtom } from "../../connection/goneCases"
import { showAlert } from "../../platform/screen/alerts"
import { showTopToast } from "../../theme/overlays/topToast"
import { cutText } from "../../theme/text/cutText"
import { putBackPhotograph } from "../attachments/awaitedPhotograph"
import { prepareTurnAttachments } from "../attachments/prepareTurnAttachments"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot,
  keepDrafts
} from "../drafts/composerDrafts"
import { isTaskChanged, loadWithInterruptedEdits } from "../drafts/pendingTaskEdits"
import { flattenQueuedThreadMessages, type QueuedThreadMessage } from "../queue/queuedThreadMessage"
import { removeThreadOutboxMessage } from "../queue/removeQueuedMessages"
import {
  dispatchingMessageIdsAtom,
  editingQueuedMessageIdsAtom,
  isBeingEdited,
  queuedMessagesAtom,
  threadOutboxManager
} from "../queue/threadOutboxManager"
import { arrivalOf } from "./arrival"
import {
  clearPendingThreadCreationOutcome,
  forgetAcknowledgedThreadMessage,
  pendingThreadCreationOutcomesAtom,
  recordPendingThreadCreationOutcome,
  retainAcknowledgedThreadMessage,
  unansweredMessageIdsAtom
} from "./deliveryCells"
import { createThreadOutboxDrain, type MessageSituation } from "./drain"
import {
  recoveryDraftKey,
  restoreAsNewTask,
  restoreRejectedQueuedMessage,
  returnWanted,
  settleDelivered
} from "./giveBack"
import { sendQueuedMessage } from "./sendQueuedMessage"
import { rescueStrandedDrafts } from "./strandedDrafts"
import { threadCommands } from "./threadCommands"
import { deriveThreadTitleFromPrompt } from "./threadTitle"

type Read = <A>(cell: Atom.Atom<A>) => A

/** A message's conversation and case, as the list of its computer has them. */
const listedOf = (get: Read, { creation, environmentId, projectId, threadId }: QueuedThreadMessage) => {
  const list = get(environmentShell.stateValueAtom(environmentId))
  return {
    ...list,
    thread: recordIn(list.snapshot?.threads ?? [], threadId) ?? null,
    ofCase: recordIn(list.snapshot?.projects ?? [], creation?.projectId ?? projectId)
  }
}

const situationOf = (get: Read, message: QueuedThreadMessage): MessageSituation => {
  const { error, isConnected, ofCase, snapshot, status, thread } = listedOf(get, message)
  const { creation, environmentId } = message
  // Also read while the case is listed: that is how this cell tells a deleted case from one that is not listed yet.
  const isCaseGone =
    creation && get(isCaseGoneAtom(projectKey({ environmentId, projectId: creation.projectId })))
  // When the app starts, the cell may have seen only the list of a computer that has just started, too, and call each case deleted.
  const isListEmpty = snapshot?.projects.length === 0
  return {
    isConnected,
    isListLive: status === "live",
    hasListFailed: error !== null,
    thread,
    isCaseListed: ofCase !== undefined,
    isCaseAwaited: ofCase === undefined && (isCaseGone === false || isListEmpty)
  }
}

const read: Read = (cell) => appAtomRegistry.get(cell)

/** Changes when one of the waiting messages may have become deliverable. */
const outlookAtom = Atom.make((get): ReadonlyArray<unknown> => {
  const editing = get(editingQueuedMessageIdsAtom)
  const messages = flattenQueuedThreadMessages(get(queuedMessagesAtom))
  return [
    editing,
    ...messages.flatMap((message) => [
      message,
      get(serverEnvironment.configValueAtom(message.environmentId)),
      ...Object.values(situationOf((cell) => get(cell), message))
    ])
  ]
}).pipe(Atom.withEquality(arrayElementsEqual), Atom.withLabel("mobile:thread-outbox:outlook"))

const completeQueuedMessageDelivery = async (
  message: QueuedThreadMessage,
  revision: number
): Promise<boolean> => {
  retainAcknowledgedThreadMessage(message)
  if (message.creation !== undefined) recordPendingThreadCreationOutcome({ kind: "delivered", message })
  const isRemoved = await removeThreadOutboxMessage(
    message,
    revision,
    () => !isBeingEdited(message.messageId),
    { releaseRemoteUploads: false }
  )
  if (!isRemoved) forgetAcknowledgedThreadMessage(message)
  return isRemoved
}

const findPhotograph = async (): Promise<boolean> => {
  try {
    return await putBackPhotograph()
  } catch (error) {
    logFailure("[composer-attachments] could not put back a photograph", error)
    return false
  }
}

const readQueue = async (): Promise<void> => {
  // The drafts are loaded first: that puts away what another account has queued, before anything is sent.
  const load = async () => {
    const isPhotographFound = await findPhotograph()
    const isComplete = await loadWithInterruptedEdits(threadOutboxManager.load)
    const queued = flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
    if (isPhotographFound) showTopToast("刚才拍的照片还在，已放回原处", 4000)
    else if (queued.some(({ messageId }) => isTaskChanged(messageId)))
      showTopToast("有待发送的任务还没改完，改完后才会发送", 4000)
    return isComplete
  }
  if (await composerDrafts.ensureLoaded().then(load, () => false)) return
  showAlert("部分排队消息无法加载", "无法读取的记录和附件文件仍会保留，其他消息仍可发送。", [
    { text: "关闭", style: "cancel" },
    { text: "重试", onPress: () => void readQueue() }
  ])
}

/** The outcome of a new task is needed only until its thread shows that the agent has begun. */
const forgetStartedTasks = () => {
  for (const [key, { kind, message }] of appAtomRegistry.get(pendingThreadCreationOutcomesAtom)) {
    const { thread } = listedOf(read, message)
    const hasBegun =
      thread?.latestTurn != null ||
      ["error", "stopped", "interrupted"].includes(thread?.session?.status ?? "")
    if (kind === "delivered" && hasBegun) clearPendingThreadCreationOutcome(key)
  }
}

/** A conversation in a list shows that the message waits. If it is in no list, nobody would see that: an alert says it. */
const tellUnanswered = (message: QueuedThreadMessage): Promise<void> =>
  new Promise((resolve) => {
    appAtomRegistry.update(unansweredMessageIdsAtom, (ids) => new Set(ids).add(message.messageId))
    if (listedOf(read, message).thread !== null) return
    const words = cutText(deriveThreadTitleFromPrompt(message.text), 20)
    const state = message.mayHaveArrived ? "可能已经送到" : "还没有发出"
    showAlert(
      "一条消息还在等电脑答复",
      `“${words}”${state}：它所在的会话，电脑一直没能打开。可以继续等，也可以取回，存为新任务的草稿。`,
      [
        { text: "继续等", style: "cancel" },
        { text: "取回", onPress: resolve }
      ]
    )
  })

/** Sends the queued messages to their computers until the returned function is called. */
export const drainOutbox = (): (() => void) => {
  const drain = createThreadOutboxDrain({
    queued: () => appAtomRegistry.get(queuedMessagesAtom),
    isBeingEdited: ({ messageId }) => isBeingEdited(messageId),
    situationOf: (message) => situationOf(read, message),
    arrivalOf,
    tellUnanswered,
    setDispatching: (ids) => appAtomRegistry.set(dispatchingMessageIdsAtom, ids),
    send: (message, thread) =>
      sendQueuedMessage(message, thread, {
        outbox: threadOutboxManager,
        isBeingEdited: ({ messageId }) => isBeingEdited(messageId),
        configOf: (environmentId) => appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId)),
        commands: threadCommands,
        prepareTurnAttachments
      }),
    complete: completeQueuedMessageDelivery,
    giveBack: restoreRejectedQueuedMessage,
    giveBackAsTask: (message, isGivenUp) => {
      const projectId = listedOf(read, message).ofCase?.id
      return restoreAsNewTask(
        message,
        projectId && caseTitle({ environmentId: message.environmentId, projectId }),
        isGivenUp ? "消息已取回" : "会话已不存在"
      )
    },
    takeBack: returnWanted,
    settle: settleDelivered,
    attachmentsInField: (message) => getComposerDraftSnapshot(recoveryDraftKey(message)).attachments
  })
  // Nothing is sent before the queue is read, because messages of another account and interrupted edits have to be dealt with
  // first.
  let isRead = false
  let hasEnded = false
  const ends = [
    appAtomRegistry.subscribe(outlookAtom, () => {
      forgetStartedTasks()
      if (isRead) drain.look()
    }),
    appAtomRegistry.subscribe(composerDraftsAtom, drain.lookAtFields),
    keepDrafts()
  ]
  void readQueue().then(() => {
    isRead = true
    drain.look()
    // Only now is it known which conversations are still to begin.
    if (!hasEnded) ends.push(rescueStrandedDrafts())
  })
  return () => {
    hasEnded = true
    drain.stop()
    for (const end of ends) end()
  }
}
