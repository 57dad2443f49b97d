import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { PROVIDER_SEND_TURN_MAX_ATTACHMENTS } from "@quarnix/contracts/orchestration/sendTurnLimits"
import { isPickingFor } from "../../composer/attachments/pickingName"
import { movePicking, putPickingAside } from "../../composer/attachments/pickInto"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { chooseHomeTarget } from "../../connection/computers/homeConversationTarget"
import { ownedAttachmentPath } from "../../outbox/attachments/attachmentFiles"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { hasSendableContent } from "../../outbox/delivery/attachmentOnlyText"
import { type ComposerDraftProject, isComposerDraftEmpty } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { joinedTexts, withPrefill } from "../../outbox/drafts/draftChanges"
import {
  appendComposerDraftAttachments,
  createNewTaskDraft,
  removeComposerDraftAttachment,
  setComposerDraftText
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
import { beginNewTask, newTaskPlace, setProject } from "../flow/newTaskFlow"
import { homeTargetWithoutV2Workbench } from "./homeTarget"
import { useAsked } from "./useHomeTarget"

/** Moves the text of one draft to the end of another. */
const moveText = (from: string, to: string): void => {
  const textOf = (key: string) => getComposerDraftSnapshot(key).text
  setComposerDraftText(to, joinedTexts(textOf(to), textOf(from)))
  setComposerDraftText(from, "")
}

/** Moves the phone's question into the draft of a task. Answers with how many files stay, because the task has no room. */
const moveQuestionToComputer = (draftKey: string): number => {
  movePicking(QUICK_HOME_DRAFT_KEY, draftKey, (late) =>
    appendComposerDraftAttachments(
      draftKey,
      late.map((picked) => attachmentForComputer({ picked }))
    )
  )
  moveText(QUICK_HOME_DRAFT_KEY, draftKey)
  const own = appAtomRegistry.get(quickAttachmentsAtom(QUICK_HOME_DRAFT_KEY))
  const room = PROVIDER_SEND_TURN_MAX_ATTACHMENTS - getComposerDraftSnapshot(draftKey).attachments.length
  const moved = appAtomRegistry.get(own.attachmentsAtom).slice(0, Math.max(0, room))
  appendComposerDraftAttachments(draftKey, moved.map(attachmentForComputer))
  own.take(moved)
  return getComposerDraftSnapshot(QUICK_HOME_DRAFT_KEY).attachments.length
}

const LEFT_IN_CASE = "原来的案件里"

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
  const isNothingThere = isComposerDraftEmpty(getComposerDraftSnapshot(QUICK_HOME_DRAFT_KEY))
  if (isNothingThere && !isPickingFor(QUICK_HOME_DRAFT_KEY)) return
  putPickingAside(QUICK_HOME_DRAFT_KEY)
  composerDrafts.change((drafts) => withPrefill(drafts, QUICK_HOME_DRAFT_KEY, ""))
  appAtomRegistry.get(quickAttachmentsAtom(QUICK_HOME_DRAFT_KEY)).takeFromDraft()
}

/** The draft of the case where a file stays that only a computer can read. The question's own draft may be another client's by now. */
const draftLeftIn = (draftKey: string, ofCase: ComposerDraftProject): string => {
  const { project } = getComposerDraftSnapshot(draftKey)
  const isThere = project?.environmentId === ofCase.environmentId && project.projectId === ofCase.projectId
  return isThere ? draftKey : createNewTaskDraft(ofCase)
}

/** Moves a task to the phone. Answers with how many files stay: only a computer can read them, or the phone has no room. */
const moveQuestionToPhone = (draftKey: string): number => {
  const { attachments, project, text } = getComposerDraftSnapshot(draftKey)
  if (hasSendableContent(text, attachments.length) || isPickingFor(draftKey)) putPhoneQuestionAside()
  // What is still being read is moved like the other files, once it is there.
  movePicking(draftKey, QUICK_HOME_DRAFT_KEY, (late) => {
    const leftIn = project === undefined ? draftKey : draftLeftIn(draftKey, project)
    const refused = appendComposerDraftAttachments(leftIn, late)
    tellOfLeft(moveFilesToPhone(leftIn, late.slice(0, late.length - refused)), LEFT_IN_CASE)
    return refused
  })
  moveText(draftKey, QUICK_HOME_DRAFT_KEY)
  return moveFilesToPhone(draftKey, attachments)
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
      if (!isAskedHere && draftKey !== null) tellOfLeft(moveQuestionToPhone(draftKey), LEFT_IN_CASE)
    } else if (target.projectId !== undefined) {
      const project = {
        environmentId: EnvironmentId.make(target.environmentId),
        id: ProjectId.make(target.projectId)
      }
      if (isAskedHere) {
        beginNewTask(project)
        const { draftKey: begun } = newTaskPlace()
        if (begun !== null) tellOfLeft(moveQuestionToComputer(begun), "「新对话」里")
      } else setProject(project)
    }
    chooseHomeTarget(target)
  }
}
