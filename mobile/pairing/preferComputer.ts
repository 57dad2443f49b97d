import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { computerPreferences, type HomeConversationTarget } from "../connection/computers/computerPreferences"
import { WORKBENCH_PROJECT_ID } from "../connection/workbenchProject"
import { halfWrittenFor } from "../new-task/flow/newTaskFlow"
import { isHalfWritten } from "../outbox/drafts/composerDraft"
import { getComposerDraftSnapshot } from "../outbox/drafts/composerDrafts"
import { choose, mobilePreferencesAtom } from "../persistence/preferences/preferencesState"
import { QUICK_HOME_DRAFT_KEY } from "../quick-chat/conversation/quickDraftKeys"

const isWritingTo = (target: HomeConversationTarget | undefined): boolean => {
  if (target?.kind !== "computer") return isHalfWritten(getComposerDraftSnapshot(QUICK_HOME_DRAFT_KEY))
  const { environmentId, projectId = WORKBENCH_PROJECT_ID } = target
  const project = { environmentId: EnvironmentId.make(environmentId), id: ProjectId.make(projectId) }
  return halfWrittenFor(project) !== null
}

/**
 * The computer that was paired last is the one that the computer screen shows and that new conversations go to. If they go
 * there already, as when a computer is paired again, the case that the lawyer chose for them stays. While she is writing a
 * question for the phone or for another computer, they still go there, or she would find an empty field in place of her question.
 */
export const preferComputer = (environmentId: EnvironmentId): void => {
  const stored = AsyncResult.getOrElse(appAtomRegistry.get(mobilePreferencesAtom), () => ({}))
  const { homeConversationTarget: target } = computerPreferences.of(stored)
  const isThere = target?.kind === "computer" && target.environmentId === environmentId
  choose(computerPreferences, {
    computerRouteEnvironmentId: environmentId,
    homeConversationTarget: isThere || isWritingTo(target) ? target : { kind: "computer", environmentId }
  })
}
