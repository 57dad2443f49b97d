import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { choose, usePreferences } from "../../persistence/preferences/preferencesState"
import { computerPreferences, type HomeConversationTarget } from "./computerPreferences"

/**
 * Where a question goes that was begun on another screen, such as the page of a case or the result of a calculator. It counts
 * for that question alone: the next one may be another client's, and must not land there.
 */
const askedCaseAtom = Atom.make<HomeConversationTarget | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("home-target:asked-case")
)

/** The last one in whose place she has chosen something else. */
const givenUpAtom = Atom.make<HomeConversationTarget | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("home-target:given-up")
)

/** Null until the lawyer's choice has been read, undefined where she has made none. */
export const useHomeConversationTarget = (): HomeConversationTarget | null | undefined => {
  const asked = useAtomValue(askedCaseAtom)
  const stored = usePreferences(computerPreferences)
  return asked ?? (stored && stored.homeConversationTarget)
}

/** Whether this is the case of a question that was begun on the case's own screen. */
export const useIsAskedCase = (target: HomeConversationTarget | null): boolean =>
  useAtomValue(askedCaseAtom, (asked) => asked !== null && asked === target)

/** For this question and those after it. */
export const chooseHomeTarget = (homeConversationTarget: HomeConversationTarget): void => {
  const asked = appAtomRegistry.get(askedCaseAtom)
  if (asked !== null) appAtomRegistry.set(givenUpAtom, asked)
  leaveAskedCase()
  choose(computerPreferences, { homeConversationTarget })
}

/**
 * Replaces a choice that is no longer possible, for good: the old one does not return with its computer. The case of a
 * single question replaces no choice.
 */
export const replaceHomeTarget = (homeConversationTarget: HomeConversationTarget): void => {
  if (appAtomRegistry.get(askedCaseAtom) === null) choose(computerPreferences, { homeConversationTarget })
}

export const useIsGivenUp = (target: HomeConversationTarget | null): boolean =>
  useAtomValue(givenUpAtom, (last) => last !== null && last === target)

/** For the question on the screen that is seen, unless she has chosen something else for it. */
export const askInCase = (target: HomeConversationTarget): void => {
  if (appAtomRegistry.get(givenUpAtom) !== target) appAtomRegistry.set(askedCaseAtom, target)
}

/** With a case, only if no other question has taken its place. */
export const leaveAskedCase = (target?: HomeConversationTarget): void =>
  appAtomRegistry.update(askedCaseAtom, (now) => (target === undefined || now === target ? null : now))
