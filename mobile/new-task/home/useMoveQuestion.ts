import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { PROVIDER_SEND_TURN_MAX_ATTACHMENTS } from "@quarnix/contracts/orchestration/sendTurnLimits"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { chooseHomeTarget } from "../../connection/computers/homeConversationTarget"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { ownedAttachmentPath } from "../../outbox/attachments/attachmentFiles"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { isComposerDraftEmpty, isHalfWritten } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { mergeComposerDraftContent, withPrefill } from "../../outbox/drafts/draftChanges"
import {
  appendComposerDraftAttachments,
  removeComposerDraftAttachment,
  setComposerDraftText,
  updateComposerDraftSettings
} from "../../outbox/drafts/draftOperations"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import {
  attachmentForComputer,
  isRecognisable,
  QUICK_ATTACHMENT_MAX_COUNT
} from "../../quick-chat/attachments/quickAttachment"
import { quickAttachmentsAtom } from "../../quick-chat/attachments/quickAttachments"
import { QUICK_HOME_DRAFT_KEY } from "../../quick-chat/conversation/quickDraftKeys"
import { convSyncV2EnvironmentIds } from "../../quick-chat/conversations/syncingComputers"
import { showTopToast } from "../../theme/overlays/topToast"
import {
  beginNewTask,
  halfWrittenFor,
  leaveTask,
  newTaskDraftAtom,
  newTaskPlace,
  setProject
} from "../flow/newTaskFlow"
import { homeTargetWithoutV2Workbench } from "./homeTarget"
import { useAsked } from "./useHomeTarget"

/** Moves the text of one draft to the end of another. Files that are still being read for it follow. */
const moveText = (from: string, to: string): void => {
  const { reading, text } = getComposerDraftSnapshot(from)
  composerDrafts.change((drafts) => mergeComposerDraftContent(drafts, to, { text, attachments: [], reading }))
  updateComposerDraftSettings(from, { reading: undefined })
  setComposerDraftText(from, "")
}

/** Moves the phone's question into the draft of a task. Answers with how many files stay, because the task has no room. */
const moveQuestionToComputer = (draftKey: string): number => {
  moveText(QUICK_HOME_DRAFT_KEY, draftKey)
  const own = appAtomRegistry.get(quickAttachmentsAtom(QUICK_HOME_DRAFT_KEY))
  const room = PROVIDER_SEND_TURN_MAX_ATTACHMENTS - getComposerDraftSnapshot(draftKey).attachments.length
  const moved = appAtomRegistry.get(own.attachmentsAtom).slice(0, Math.max(0, room))
  appendComposerDraftAttachments(draftKey, moved.map(attachmentForComputer))
  own.take(moved)
  return getComposerDraftSnapshot(QUICK_HOME_DRAFT_KEY).attachments.length
}

const tellOfLeft = (count: number, where: string): void => {
  if (count > 0) showTopToast(`${count} 个附件没能带过来，仍留在${where}`, 4000)
}

/** Answers with how many of the draft's files stay there. */
const moveFilesToPhone = (draftKey: string, attachments: ReadonlyArray<DraftComposerAttachment>): number => {
  const own = appAtomRegistry.get(quickAttachmentsAtom(QUICK_HOME_DRAFT_KEY))
  const room = QUICK_ATTACHMENT_MAX_COUNT - appAtomRegistry.get(own.attachmentsAtom).length
  const moved = attachments
    .filter((each) => isRecognisable(each) && ownedAttachmentPath(each.fileUri) !== null)
    .slice(0, Math.max(0, room))
  own.add(moved)
  for (const { id } of moved) removeComposerDraftAttachment(draftKey, id)
  return attachments.length - moved.length
}

/** What is half-written for the phone may be about another client. It waits out of sight, and does not go out with this question. */
const putPhoneQuestionAside = (): void => {
  if (isComposerDraftEmpty(getComposerDraftSnapshot(QUICK_HOME_DRAFT_KEY))) return
  composerDrafts.change((drafts) => withPrefill(drafts, QUICK_HOME_DRAFT_KEY, ""))
  appAtomRegistry.get(quickAttachmentsAtom(QUICK_HOME_DRAFT_KEY)).takeFromDraft()
}

/**
 * For a new question whose case is chosen before its field is seen. What is half-written for the phone or for a computer may be
 * about another client, and does not go into that case.
 */
export const beginWithNothing = (): void => {
  putPhoneQuestionAside()
  leaveTask()
}

/** Moves a task to the phone. Answers with how many files stay: only a computer can read them, or the phone has no room. */
const moveQuestionToPhone = (draftKey: string): number => {
  const question = getComposerDraftSnapshot(draftKey)
  if (isHalfWritten(question)) putPhoneQuestionAside()
  moveText(draftKey, QUICK_HOME_DRAFT_KEY)
  return moveFilesToPhone(draftKey, question.attachments)
}

/** Changes where the question that is being written is asked. Its text and its files are moved. */
export const useMoveQuestion = () => {
  const isAskedHere = useAsked()?.kind !== "computer"
  const pairings = useAtomValue(relayPairingsAtom)
  return (wanted: HomeConversationTarget): void => {
    const syncing = convSyncV2EnvironmentIds(pairings?.values() ?? [])
    const target = homeTargetWithoutV2Workbench(wanted, syncing)
    const { draftKey } = newTaskPlace()
    if (target.kind === "quick") {
      if (!isAskedHere && draftKey !== null) tellOfLeft(moveQuestionToPhone(draftKey), "原来的案件里")
    } else {
      const project = {
        environmentId: EnvironmentId.make(target.environmentId),
        id: ProjectId.make(target.projectId ?? WORKBENCH_PROJECT_ID)
      }
      const key = isAskedHere ? QUICK_HOME_DRAFT_KEY : draftKey
      const isWriting = key !== null && isHalfWritten(getComposerDraftSnapshot(key))
      if (!isWriting && halfWrittenFor(project) !== null) {
        // There is nothing to move. The lawyer goes on with what she has half-written for this case.
        beginNewTask(project)
      } else if (isAskedHere) {
        beginNewTask(project)
        if (appAtomRegistry.get(newTaskDraftAtom).text.trim() !== "") {
          // Another question is half-written for this case. It waits there, and does not go out with this one. Files alone are
          // mostly this question's: those that the phone could not take when it left the case.
          leaveTask()
          setProject(project)
        }
        const { draftKey: begun } = newTaskPlace()
        if (begun !== null) tellOfLeft(moveQuestionToComputer(begun), "「新对话」里")
      } else setProject(project)
    }
    chooseHomeTarget(target)
  }
}
