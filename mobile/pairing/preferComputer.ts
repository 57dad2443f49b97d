import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { computerPreferences, type HomeConversationTarget } from "../connection/computers/computerPreferences"
import { askNextIn } from "../outbox/drafts/openQuestions"
import { halfWrittenFor, placeOf } from "../outbox/drafts/questions"
import { choose, mobilePreferencesAtom } from "../persistence/preferences/preferencesState"

const isWritingTo = (target: HomeConversationTarget = { kind: "quick" }): boolean =>
  halfWrittenFor(placeOf(target)) !== null

/**
 * The computer that was paired last is the one that the computer screen shows and that new conversations go to. If they go
 * there already, as when a computer is paired again, the case that the lawyer chose for them stays. While she is writing a
 * question for the phone or for another computer, they still go there, or she would find an empty field in place of her question.
 */
export const preferComputer = (environmentId: EnvironmentId): void => {
  choose(computerPreferences, { computerRouteEnvironmentId: environmentId })
  const stored = AsyncResult.getOrElse(appAtomRegistry.get(mobilePreferencesAtom), () => ({}))
  const { homeConversationTarget: target } = computerPreferences.of(stored)
  const isThere = target?.kind === "computer" && target.environmentId === environmentId
  if (!isThere && !isWritingTo(target)) askNextIn({ kind: "computer", environmentId })
}
