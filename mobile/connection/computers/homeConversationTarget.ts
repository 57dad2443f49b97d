import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { choose, usePreferences } from "../../persistence/preferences/preferencesState"
import { computerPreferences, type HomeConversationTarget } from "./computerPreferences"

/**
 * The case of a question that was begun on a case's own screen. It counts for that question alone: the next one, which may
 * be another client's, must not land there.
 */
const askedCaseAtom = Atom.make<HomeConversationTarget | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("home-target:asked-case")
)

/** Null until the lawyer's choice has been read, undefined where she has made none. */
export const useHomeConversationTarget = (): HomeConversationTarget | null | undefined => {
  const asked = useAtomValue(askedCaseAtom)
  const stored = usePreferences(computerPreferences)
  return asked ?? (stored && stored.homeConversationTarget)
}

/** For this question and those after it. */
export const chooseHomeTarget = (homeConversationTarget: HomeConversationTarget): void => {
  leaveAskedCase()
  choose(computerPreferences, { homeConversationTarget })
}

/**
 * For a choice that no longer holds: what took its place stays, whichever computers come and go. The case of one question
 * is no choice.
 */
export const replaceHomeTarget = (homeConversationTarget: HomeConversationTarget): void => {
  if (appAtomRegistry.get(askedCaseAtom) === null) choose(computerPreferences, { homeConversationTarget })
}

/** For the question that begins now, until its screen is left. */
export const askInCase = (target: HomeConversationTarget): void => appAtomRegistry.set(askedCaseAtom, target)

export const leaveAskedCase = (): void => appAtomRegistry.set(askedCaseAtom, null)
