import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import * as Atom from "effect/reactivity/Atom"
import { environmentPresentations } from "../../connection/computers/environments"
import { environmentProjects } from "../../connection/environmentProjects"
import { serverEnvironment } from "../../connection/environmentServers"
import { environmentShell } from "../../connection/environmentShells"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import {
  buildModelOptions,
  isModelSelectionUnavailable,
  modelSelectionKey,
  resolveNewTaskModelSelection
} from "../../models/modelSelection"
import { composerAttachmentUploadsAtom } from "../../outbox/attachments/attachmentUploadCells"
import { composerAttachmentUploadBlockReason } from "../../outbox/attachments/uploadRules"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDrafts, composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { isUnsentTaskDraftKey } from "../../outbox/drafts/draftKeys"
import { type QuestionPlace } from "../../outbox/drafts/questions"

// What follows from a question that goes to a computer: its case, its model, and whether it can be asked there. Each cell is for the
// question in one draft. A case that was named is never replaced by another: what is written for one client must not begin in
// another's case.

const perQuestion = <A>(name: string, read: (get: Atom.AtomContext, draftKey: string) => A) =>
  Atom.family((draftKey: string) =>
    Atom.make((get) => read(get, draftKey)).pipe(Atom.withLabel(`mobile:new-task:${name}:${draftKey}`))
  )

export const questionAtom = perQuestion("question", (get, draftKey) =>
  composerDraftOf(get(composerDraftsAtom), draftKey)
)

/** Where the question goes. Unlike the question itself, this does not change with each letter. */
export const placeOfQuestionAtom = perQuestion(
  "place",
  (get, draftKey): QuestionPlace => get(questionAtom(draftKey)).project ?? null
)

/**
 * Whether the phone has the computer's present list of cases. Only then has the computer deleted a case that the list lacks. An older list
 * may lack a new case, on whose page the lawyer can begin a question even while the computer sleeps.
 */
const isListLive = (get: Atom.AtomContext, environmentId: EnvironmentId): boolean =>
  get(environmentShell.stateValueAtom(environmentId)).status === "live"

/**
 * The question's case, or null while the phone does not have it. If the computer has deleted the case, the question is asked there
 * outside of cases.
 */
export const caseOfQuestionAtom = perQuestion("case", (get, draftKey): ScopedProject | null => {
  const { project } = get(questionAtom(draftKey))
  if (project === undefined) return null
  const { environmentId, projectId } = project
  const listed = get(environmentProjects.projectAtom({ environmentId, projectId }))
  // A task that waits for its computer, or was refused there, is not moved by itself.
  if (listed !== null || !isUnsentTaskDraftKey(draftKey) || !isListLive(get, environmentId)) return listed
  return get(environmentProjects.projectAtom({ environmentId, projectId: WORKBENCH_PROJECT_ID }))
})

/**
 * Whether the question can only be asked once a case has been chosen: its own was deleted, or it has none, and the computer keeps
 * nothing but clients' cases.
 */
export const needsCaseAtom = perQuestion("needs-case", (get, draftKey) => {
  const { project } = get(questionAtom(draftKey))
  if (project === undefined || get(caseOfQuestionAtom(draftKey)) !== null) return false
  const { environmentId, projectId } = project
  if (projectId !== WORKBENCH_PROJECT_ID && !isListLive(get, environmentId)) return false
  return get(environmentProjects.projectsAtom).some((each) => each.environmentId === environmentId)
})

const configAtom = perQuestion("config", (get, draftKey) =>
  get(serverEnvironment.configValueAtom(get(questionAtom(draftKey)).project?.environmentId ?? null))
)

export const modelOptionsAtom = perQuestion("model-options", (get, draftKey) =>
  buildModelOptions(get(configAtom(draftKey)), get(questionAtom(draftKey)).modelSelection ?? null)
)

export const modelOfQuestionAtom = perQuestion("model", (get, draftKey): ModelSelection | null => {
  const modelOptions = get(modelOptionsAtom(draftKey))
  const sticky = get(composerDrafts.stickyModelSelectionAtom)
  const isOffered = sticky !== null && modelOptions.some(({ key }) => key === modelSelectionKey(sticky))
  return resolveNewTaskModelSelection({
    draftSelection: get(questionAtom(draftKey)).modelSelection,
    projectDefaultSelection: get(caseOfQuestionAtom(draftKey))?.defaultModelSelection,
    // The model may have been chosen for another computer, and not be offered here.
    stickySelection: isOffered ? sticky : null,
    modelOptions
  })
})

export const isComputerConnectedAtom = perQuestion("connected", (get, draftKey) => {
  const { project } = get(questionAtom(draftKey))
  return (
    project !== undefined &&
    get(environmentPresentations.presentationAtom(project.environmentId))?.connection.phase === "connected"
  )
})

/** Whether the computer does not offer the chosen model. Always false while the computer is not connected. */
export const isModelUnavailableAtom = perQuestion(
  "model-unavailable",
  (get, draftKey) =>
    get(isComputerConnectedAtom(draftKey)) &&
    isModelSelectionUnavailable(get(configAtom(draftKey)), get(modelOfQuestionAtom(draftKey)))
)

/** Why a question that is ready waits for its attachments. */
export const attachmentBlockAtom = perQuestion("attachment-block", (get, draftKey) => {
  const project = get(caseOfQuestionAtom(draftKey))
  return (
    project &&
    composerAttachmentUploadBlockReason({
      environmentId: project.environmentId,
      attachments: get(questionAtom(draftKey)).attachments,
      connected: get(isComputerConnectedAtom(draftKey)),
      capabilities: get(configAtom(draftKey))?.environment.capabilities ?? null,
      states: get(composerAttachmentUploadsAtom)
    })
  )
})
