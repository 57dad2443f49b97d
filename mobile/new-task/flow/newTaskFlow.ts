import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { compareText } from "@quarnix/shared/compareText"
import { entryOf } from "@quarnix/shared/entryOf"
import * as Atom from "effect/reactivity/Atom"
import { environmentPresentations } from "../../connection/computers/environments"
import { environmentProjects } from "../../connection/environmentProjects"
import { serverEnvironment } from "../../connection/environmentServers"
import { environmentShell } from "../../connection/environmentShells"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import {
  buildModelOptions,
  isModelSelectionUnavailable,
  modelOptionOf,
  modelSelectionKey,
  normalizeSelectionOptions,
  resolveNewTaskModelSelection
} from "../../models/modelSelection"
import { composerAttachmentUploadsAtom } from "../../outbox/attachments/attachmentUploadCells"
import { composerAttachmentUploadBlockReason } from "../../outbox/attachments/uploadRules"
import {
  type ComposerDraft,
  composerDraftOf,
  EMPTY_DRAFT,
  isComposerDraftEmpty,
  isHalfWritten
} from "../../outbox/drafts/composerDraft"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { isUnsentTaskDraftKey } from "../../outbox/drafts/draftKeys"
import {
  createNewTaskDraft,
  retargetNewTaskDraft,
  updateComposerDraftSettings
} from "../../outbox/drafts/draftOperations"

// The task that is being written. Its text stands in a draft; here is which draft, and for which computer and case. A
// case that was named is never replaced by another: what is written for one client must not begin in another's case.

export interface NewTaskPlace {
  readonly draftKey: string | null
  readonly environmentId: EnvironmentId | null
  readonly projectId: ProjectId | null
}

export type CaseOfTask = Pick<ScopedProject, "environmentId" | "id">

const NOWHERE: NewTaskPlace = { draftKey: null, environmentId: null, projectId: null }

const cell = <A>(name: string, read: (get: Atom.AtomContext) => A) =>
  Atom.make(read).pipe(Atom.withLabel(`mobile:new-task:${name}`))

export const newTaskPlaceAtom = Atom.make<NewTaskPlace>(NOWHERE).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:new-task:place")
)

export const newTaskDraftAtom = cell("draft", (get) => {
  const { draftKey } = get(newTaskPlaceAtom)
  return draftKey === null ? EMPTY_DRAFT : composerDraftOf(get(composerDraftsAtom), draftKey)
})

/** Before one is chosen, the computer of the first case. */
export const selectedEnvironmentIdAtom = cell(
  "environment",
  (get) =>
    get(newTaskPlaceAtom).environmentId ?? get(environmentProjects.projectsAtom)[0]?.environmentId ?? null
)

/** The chosen case, or null while it is not there. Without a choice, the project of conversations that belong to no case. */
export const selectedProjectAtom = cell("project", (get): ScopedProject | null => {
  const environmentId = get(selectedEnvironmentIdAtom)
  const projectId = get(newTaskPlaceAtom).projectId ?? WORKBENCH_PROJECT_ID
  return environmentId && get(environmentProjects.projectAtom({ environmentId, projectId }))
})

/**
 * Whether the question can only be asked once a case has been chosen: its own was deleted, or it has none, and the computer keeps
 * nothing but clients' cases. One that is missing from an old list may be new, and is waited for.
 */
export const newTaskNeedsCaseAtom = cell("needs-case", (get) => {
  const environmentId = get(selectedEnvironmentIdAtom)
  if (environmentId === null || get(selectedProjectAtom) !== null) return false
  const isOfCase = ![null, WORKBENCH_PROJECT_ID].includes(get(newTaskPlaceAtom).projectId)
  if (isOfCase && get(environmentShell.stateValueAtom(environmentId)).status !== "live") return false
  return get(environmentProjects.projectsAtom).some((project) => project.environmentId === environmentId)
})

const configAtom = cell("config", (get) =>
  get(serverEnvironment.configValueAtom(get(selectedEnvironmentIdAtom)))
)

export const newTaskModelOptionsAtom = cell("model-options", (get) =>
  buildModelOptions(get(configAtom), get(newTaskDraftAtom).modelSelection ?? null)
)

export const newTaskModelAtom = cell("model", (get): ModelSelection | null => {
  const modelOptions = get(newTaskModelOptionsAtom)
  const sticky = get(composerDrafts.stickyModelSelectionAtom)
  const isOffered = sticky !== null && modelOptions.some(({ key }) => key === modelSelectionKey(sticky))
  return resolveNewTaskModelSelection({
    draftSelection: get(newTaskDraftAtom).modelSelection,
    projectDefaultSelection: get(selectedProjectAtom)?.defaultModelSelection,
    // It may have been chosen for another computer, and not be offered here.
    stickySelection: isOffered ? sticky : null,
    modelOptions
  })
})

export const isNewTaskComputerConnectedAtom = cell("connected", (get) => {
  const environmentId = get(selectedEnvironmentIdAtom)
  return (
    environmentId !== null &&
    get(environmentPresentations.presentationAtom(environmentId))?.connection.phase === "connected"
  )
})

/** Whether the computer does not offer the chosen model. Always false while the computer is not connected. */
export const isNewTaskModelUnavailableAtom = cell(
  "model-unavailable",
  (get) =>
    get(isNewTaskComputerConnectedAtom) && isModelSelectionUnavailable(get(configAtom), get(newTaskModelAtom))
)

/** Why a task that is ready waits for its attachments. */
export const newTaskAttachmentBlockAtom = cell("attachment-block", (get) => {
  const project = get(selectedProjectAtom)
  return (
    project &&
    composerAttachmentUploadBlockReason({
      environmentId: project.environmentId,
      attachments: get(newTaskDraftAtom).attachments,
      connected: get(isNewTaskComputerConnectedAtom),
      capabilities: get(configAtom)?.environment.capabilities ?? null,
      states: get(composerAttachmentUploadsAtom)
    })
  )
})

export const newTaskPlace = (): NewTaskPlace => appAtomRegistry.get(newTaskPlaceAtom)

export const setNewTaskPlace = (place: NewTaskPlace): void => appAtomRegistry.set(newTaskPlaceAtom, place)

/** The task stays where it is, among those not yet sent. */
export const leaveTask = (): void => setNewTaskPlace(NOWHERE)

/** Another computer would refuse the task if it did not have the chosen model or one of its options. These are forgotten. */
const leaveForeignModel = (draftKey: string, environmentId: EnvironmentId): void => {
  const { modelSelection, project } = getComposerDraftSnapshot(draftKey)
  if (modelSelection === undefined || project?.environmentId === environmentId) return
  const config = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))
  const offered = modelOptionOf(buildModelOptions(config, null), modelSelection)
  updateComposerDraftSettings(draftKey, {
    // If the computer names no options of the model, it takes none.
    modelSelection: offered && normalizeSelectionOptions(modelSelection, offered.capabilities ?? {})
  })
}

/** Moves the open draft to this case, or begins a new draft there. */
export const setProject = ({ environmentId, id: projectId }: CaseOfTask): void => {
  const { draftKey } = newTaskPlace()
  if (draftKey !== null) {
    leaveForeignModel(draftKey, environmentId)
    retargetNewTaskDraft(draftKey, { environmentId, projectId })
  }
  setNewTaskPlace({
    draftKey: draftKey ?? createNewTaskDraft({ environmentId, projectId }),
    environmentId,
    projectId
  })
}

const isOfCase = ({ project }: ComposerDraft, { environmentId, id }: CaseOfTask): boolean =>
  project?.environmentId === environmentId && project.projectId === id

/** Whether what is typed now is kept for this case. A draft that was sent or thrown away is for none. */
export const isWritingFor = (project: CaseOfTask): boolean => {
  const { draftKey, environmentId, projectId } = newTaskPlace()
  const isThere = environmentId === project.environmentId && projectId === project.id
  return isThere && draftKey !== null && isOfCase(getComposerDraftSnapshot(draftKey), project)
}

/** The newest draft for this case in which something is written and not sent. */
export const halfWrittenFor = (project: CaseOfTask): string | null => {
  const written = Object.entries(appAtomRegistry.get(composerDraftsAtom)).filter(
    ([key, draft]) => isUnsentTaskDraftKey(key) && isOfCase(draft, project) && isHalfWritten(draft)
  )
  const begunAt = ([, draft]: (typeof written)[number]) => draft.project?.createdAt ?? ""
  return written.toSorted((a, b) => compareText(begunAt(b), begunAt(a)))[0]?.[0] ?? null
}

/**
 * Begins a task in this case, or goes on with what is half-written for it. What is half-written for another one stays
 * where it is, among the tasks not yet sent.
 */
export const beginNewTask = (project: CaseOfTask): void => {
  const { draftKey, ...place } = newTaskPlace()
  const draft = draftKey === null ? EMPTY_DRAFT : getComposerDraftSnapshot(draftKey)
  const isEmpty = isComposerDraftEmpty(draft)
  if (isEmpty || !isOfCase(draft, project)) {
    setNewTaskPlace({ ...place, draftKey: halfWrittenFor(project) ?? (isEmpty ? draftKey : null) })
  }
  setProject(project)
}

/** Goes on with a draft. False when it is not there any more. */
export const openDraft = (draftKey: string): boolean => {
  if (entryOf(appAtomRegistry.get(composerDraftsAtom), draftKey) === undefined) return false
  const { project } = getComposerDraftSnapshot(draftKey)
  setNewTaskPlace({
    draftKey,
    environmentId: project?.environmentId ?? null,
    projectId: project?.projectId ?? null
  })
  return true
}

/** Chooses a computer. Its case is still to be chosen. */
export const selectEnvironment = (environmentId: EnvironmentId): void =>
  setNewTaskPlace({ ...newTaskPlace(), environmentId, projectId: null })
