import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { serverEnvironment } from "../../connection/environmentServers"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { buildModelOptions, modelOptionOf, normalizeSelectionOptions } from "../../models/modelSelection"
import { ownedAttachmentPath } from "../../outbox/attachments/attachmentFiles"
import { attachmentForComputer } from "../../outbox/attachments/draftAttachment"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { type ComposerDraft, EMPTY_DRAFT } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { retargetedTask, withAttachments, withSettings } from "../../outbox/drafts/draftChanges"
import { updateComposerDraftSettings } from "../../outbox/drafts/draftOperations"
import { askNextIn, isOpen } from "../../outbox/drafts/openQuestions"
import {
  beginQuestionIn,
  halfWrittenFor,
  isAskedIn,
  placeOf,
  type QuestionPlace
} from "../../outbox/drafts/questions"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { isRecognisable, QUICK_ATTACHMENT_MAX_COUNT } from "../../quick-chat/attachments/quickAttachment"
import { convSyncV2EnvironmentIds } from "../../quick-chat/conversations/syncingComputers"
import { showTopToast } from "../../theme/overlays/topToast"
import { homeTargetWithoutV2Workbench } from "../home/homeTarget"

/** Another computer would refuse the question if it did not have the chosen model or one of its options. These are forgotten. */
const leaveForeignModel = (
  draftKey: string,
  { modelSelection, project }: ComposerDraft,
  environmentId: EnvironmentId
): void => {
  if (modelSelection === undefined || project?.environmentId === environmentId) return
  const config = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))
  const offered = modelOptionOf(buildModelOptions(config, null), modelSelection)
  updateComposerDraftSettings(draftKey, {
    // If the computer names no options of the model, it takes none.
    modelSelection: offered && normalizeSelectionOptions(modelSelection, offered.capabilities ?? {})
  })
}

/**
 * When a question moves from a case to the phone, files that the phone can't take stay in the case, in a draft without text. The next
 * question that moves from the phone into this case gets them: mostly, it is the same question.
 */
const takeLeftFiles = (draftKey: string, place: ScopedProjectRef): void => {
  const left = halfWrittenFor(place)
  if (left === null || isOpen(left) || getComposerDraftSnapshot(left).text.trim() !== "") return
  const { attachments } = getComposerDraftSnapshot(draftKey)
  composerDrafts.change((drafts) => withAttachments(drafts, draftKey, () => []))
  composerDrafts.move(left, draftKey)
  composerDrafts.change((drafts) => withAttachments(drafts, draftKey, (own) => [...own, ...attachments]))
}

const moveToCase = (draftKey: string, before: ComposerDraft, place: ScopedProjectRef): void => {
  leaveForeignModel(draftKey, before, place.environmentId)
  // A result that belonged to no case, such as a calculation, is kept in the case that is chosen, even if nothing is added.
  if ((before.project?.projectId ?? WORKBENCH_PROJECT_ID) === WORKBENCH_PROJECT_ID)
    updateComposerDraftSettings(draftKey, { begunWith: undefined })
  if (before.project === undefined) {
    composerDrafts.change((drafts) =>
      withAttachments(drafts, draftKey, (own) => own.map(attachmentForComputer))
    )
    takeLeftFiles(draftKey, place)
  }
  const project = { ...place, createdAt: new Date().toISOString() }
  composerDrafts.change((drafts) => retargetedTask(drafts, draftKey, project))
  // The files go along, but another computer has no use for what the first one was sent of them.
  scheduleUnusedComposerAttachmentCleanup(before.attachments)
}

/** Files that only a computer can read stay in the case, and so do those that are too many for the phone. */
const moveToPhone = (draftKey: string, { attachments, project }: ComposerDraft): void => {
  const taken = attachments
    .filter((each) => isRecognisable(each) && ownedAttachmentPath(each.fileUri) !== null)
    .slice(0, QUICK_ATTACHMENT_MAX_COUNT)
  const left = attachments.filter((each) => !taken.includes(each))
  composerDrafts.change((drafts) =>
    withSettings(
      withAttachments(drafts, draftKey, () => taken),
      draftKey,
      { project: undefined, workspaceSelection: undefined }
    )
  )
  if (left.length === 0 || project === undefined) return
  const leftKey = beginQuestionIn(project)
  composerDrafts.change((drafts) => withAttachments(drafts, leftKey, () => left))
  showTopToast(`${left.length} 个附件没能带过来，仍留在原来的案件里`, 4000)
}

/** Changes where the question goes. It stays the same draft, with its text and its files, also those that are still being read. */
export const moveQuestion = (draftKey: string, place: QuestionPlace): void => {
  const before = getComposerDraftSnapshot(draftKey)
  // A draft that was deleted with its computer names no case either. That does not mean that it asks the phone.
  if (before !== EMPTY_DRAFT && isAskedIn(before, place)) return
  if (place === null) moveToPhone(draftKey, before)
  else moveToCase(draftKey, before, place)
}

/**
 * Whether the question was deleted while the lawyer chose where it goes. She may have removed its computer meanwhile, or paired another
 * one, for which the tab has begun a new question.
 */
const isForgotten = (question: string): boolean =>
  !isOpen(question) && getComposerDraftSnapshot(question) === EMPTY_DRAFT

/** Changes where the question goes. Without its key, where the next question in the tab goes. */
export const askElsewhere = (question: string | null, wanted: HomeConversationTarget): void => {
  const syncing = convSyncV2EnvironmentIds(appAtomRegistry.get(relayPairingsAtom)?.values() ?? [])
  const target = homeTargetWithoutV2Workbench(wanted, syncing)
  if (target !== wanted) showTopToast("没有选案件，由手机直接回答，会同步到这台电脑", 4000)
  if (question === null || isForgotten(question)) askNextIn(target)
  else moveQuestion(question, placeOf(target))
}
