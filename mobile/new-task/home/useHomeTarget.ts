import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { useEffect } from "react"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { useWorkspaceState } from "../../connection/computers/environments"
import {
  replaceHomeTarget,
  useHomeConversationTarget,
  useIsAskedCase
} from "../../connection/computers/homeConversationTarget"
import { useProjects } from "../../connection/environmentProjects"
import { environmentShell } from "../../connection/environmentShells"
import { underWayAtom } from "../../connection/underWay"
import { useCell } from "../../connection/useCell"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { isHalfWritten } from "../../outbox/drafts/composerDraft"
import { composerDrafts, composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { convSyncV2EnvironmentIds } from "../../quick-chat/conversations/syncingComputers"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import {
  beginNewTask,
  halfWrittenFor,
  isWritingFor,
  newTaskDraftAtom,
  newTaskPlaceAtom,
  setProject
} from "../flow/newTaskFlow"
import { NEW_TASK_START } from "../flow/startNewTask"
import { projectOfTarget } from "./homeProject"
import { homeTargetWithoutV2Workbench, settledHomeTarget } from "./homeTarget"

export interface HomeTarget {
  /** Null until the choice has been read. */
  readonly target: HomeConversationTarget | null
  /** Where a task for a computer goes. Null while that is not there. */
  readonly project: ScopedProject | null
  /** Whether what is typed now is for this target. Just after another one was chosen, it still is for the one before. */
  readonly isPlaced: boolean
}

const draftsReadAtom = Atom.make(
  Effect.promise(() => composerDrafts.ensureLoaded().catch(() => undefined))
).pipe(Atom.keepAlive, Atom.withLabel("mobile:home-target:drafts-read"))

/** Whether a question of no case is being written to the computer. Null until the drafts have been read. */
const isWritingToAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get): boolean | null => {
    const ofNoCase = { environmentId, id: WORKBENCH_PROJECT_ID }
    get(composerDraftsAtom)
    get(newTaskPlaceAtom)
    if (halfWrittenFor(ofNoCase) !== null || get(underWayAtom).has(NEW_TASK_START)) return true
    // The lawyer may have deleted all to begin anew.
    if (Option.getOrNull(get.self<boolean | null>()) === true && isWritingFor(ofNoCase)) return true
    return AsyncResult.isInitial(get(draftsReadAtom)) ? null : false
  }).pipe(Atom.withLabel(`mobile:home-target:writing-to:${environmentId}`))
)

/** Who is asked from the home screen. Null until the choice has been read. */
export const useAsked = (): HomeConversationTarget | null => {
  const chosen = useHomeConversationTarget()
  const pairings = useAtomValue(relayPairingsAtom)
  const { environments, state } = useWorkspaceState()
  const syncing = convSyncV2EnvironmentIds(pairings?.values() ?? [])
  // When the lawyer signs in on a computer, it begins to get the phone's conversations. What she is writing to it stays in
  // the field until it is sent.
  const left =
    chosen?.kind === "computer" && homeTargetWithoutV2Workbench(chosen, syncing) !== chosen
      ? EnvironmentId.make(chosen.environmentId)
      : null
  const isWriting = useCell(left && isWritingToAtom(left))
  const asksPhone = isWriting === true ? new Set([...syncing].filter((id) => id !== left)) : syncing
  return chosen === null || (left !== null && isWriting === null)
    ? null
    : settledHomeTarget(chosen, asksPhone, {
        loading: state.isLoadingConnections,
        hasConnections: state.hasConnections,
        environments: environments.map(({ connectionState, environmentId }) => ({
          environmentId,
          connected: connectionState === "connected"
        }))
      })
}

const isListLiveAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) => get(environmentShell.stateValueAtom(environmentId)).status === "live")
)

/**
 * Whether the case may be missing from the phone's list only because the list is old. The page of a new case shows what its
 * computer has published since, and a question can be begun there while the computer sleeps.
 */
const useMayBeNew = (target: HomeConversationTarget | null): boolean => {
  const environmentId = target?.kind === "computer" ? EnvironmentId.make(target.environmentId) : null
  const isListLive = useCell(environmentId && isListLiveAtom(environmentId))
  return useIsAskedCase(target) && isListLive !== true
}

/** The phone itself, or the agent in a case. */
export const useHomeTarget = (): HomeTarget => {
  const target = useAsked()
  const chosen = useHomeConversationTarget()
  // Stored once, or each computer that comes or goes could change the target again, and with it the model.
  useEffect(() => {
    if (chosen && target !== null && target !== chosen) replaceHomeTarget(target)
  }, [chosen, target])
  const projects = useProjects()
  const mayBeNew = useMayBeNew(target)
  const project = (target?.kind === "computer" && projectOfTarget(projects, target, mayBeNew)) || null

  // The question belongs to the case that was asked for, even while that is not there: its text must not go to the case that
  // was open before.
  const asked = target?.kind === "computer" ? target : null
  const environmentId = asked && EnvironmentId.make(asked.environmentId)
  const askedProjectId = ProjectId.make(asked?.projectId ?? WORKBENCH_PROJECT_ID)
  const projectId = project?.id ?? askedProjectId
  // Checked each time the screen is seen: meanwhile, another screen may have opened another task.
  const isSeen = useIsSeen()
  useEffect(() => {
    if (!isSeen || environmentId === null) return
    const wanted = { environmentId, id: projectId }
    if (isWritingFor(wanted)) return
    // What is being written for a case that turns out to be gone stays in the field.
    if (isWritingFor({ environmentId, id: askedProjectId })) return setProject(wanted)
    const begin = () => beginNewTask(wanted)
    begin()
    // What was half-written when the app ended is there once the drafts have been read.
    let isLeft = false
    composerDrafts.ensureLoaded().then(
      // The screen may show another question by then. What was half-written here is to be there when it is back.
      () => {
        if (!isLeft || isWritingFor(wanted)) begin()
      },
      () => undefined
    )
    return () => {
      isLeft = true
    }
  }, [askedProjectId, environmentId, isSeen, projectId])
  const isPlaced = useAtomValue(
    newTaskPlaceAtom,
    (place) =>
      environmentId === null || (place.environmentId === environmentId && place.projectId === projectId)
  )
  // A task that is deleted in the list beside this screen leaves its field without a case. What is written there next would be
  // in no list, and nowhere after a new start.
  const lacksCase = useAtomValue(
    newTaskDraftAtom,
    (draft) => draft.project === undefined && isHalfWritten(draft)
  )
  useEffect(() => {
    if (isSeen && isPlaced && lacksCase && environmentId !== null)
      setProject({ environmentId, id: projectId })
  }, [environmentId, isPlaced, isSeen, lacksCase, projectId])
  return { target, project, isPlaced }
}
