import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { computerPreferences } from "../connection/computers/computerPreferences"
import { isHalfWritten } from "../outbox/drafts/composerDraft"
import { getComposerDraftSnapshot } from "../outbox/drafts/composerDrafts"
import { choose, mobilePreferencesAtom } from "../persistence/preferences/preferencesState"
import { QUICK_HOME_DRAFT_KEY } from "../quick-chat/conversation/quickDraftKeys"

/**
 * The computer that was paired last is the one that the computer screen shows and that new conversations go to. If they go
 * there already, as when a computer is paired again, the case that the lawyer chose for them stays. While she is writing a
 * question for the phone, they still go to the phone, or she would find an empty field in place of her question.
 */
export const preferComputer = (environmentId: EnvironmentId): void => {
  const stored = AsyncResult.getOrElse(appAtomRegistry.get(mobilePreferencesAtom), () => ({}))
  const { homeConversationTarget: target } = computerPreferences.of(stored)
  const isKept =
    target?.kind === "computer"
      ? target.environmentId === environmentId
      : isHalfWritten(getComposerDraftSnapshot(QUICK_HOME_DRAFT_KEY))
  choose(computerPreferences, {
    computerRouteEnvironmentId: environmentId,
    homeConversationTarget: isKept ? target : { kind: "computer", environmentId }
  })
}
