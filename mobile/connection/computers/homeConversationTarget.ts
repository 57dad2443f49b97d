import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { choose, usePreferences } from "../../persistence/preferences/preferencesState"
import { computerPreferences, type HomeConversationTarget } from "./computerPreferences"

interface AskedElsewhere {
  /** What the question was begun about, as its screen names it. */
  readonly begun: HomeConversationTarget
  /** Where it goes: the same, until the lawyer chooses something else for it. */
  readonly target: HomeConversationTarget
}

/**
 * The question on the screen that is seen, if it was begun on another screen, such as the page of a case or the result of a
 * calculator. Where it goes counts for it alone: the next question may be another client's, and must not land there.
 */
const askedElsewhereAtom = Atom.make<AskedElsewhere | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("home-target:asked-elsewhere")
)

/** Null until the lawyer's choice has been read, undefined where she has made none. */
export const useHomeConversationTarget = (): HomeConversationTarget | null | undefined => {
  const asked = useAtomValue(askedElsewhereAtom)
  const stored = usePreferences(computerPreferences)
  return asked?.target ?? (stored && stored.homeConversationTarget)
}

/** Whether this is the case of a question that was begun on the case's own screen. */
export const useIsAskedCase = (target: HomeConversationTarget | null): boolean =>
  useAtomValue(askedElsewhereAtom, (asked) => asked !== null && asked.target === target)

/** For this question, and for those after it unless this one was begun on another screen. */
export const chooseHomeTarget = (target: HomeConversationTarget): void => {
  const asked = appAtomRegistry.get(askedElsewhereAtom)
  if (asked === null) choose(computerPreferences, { homeConversationTarget: target })
  else appAtomRegistry.set(askedElsewhereAtom, { ...asked, target })
}

/**
 * Replaces a choice that is no longer possible, for good: the old one does not return with its computer. The case of a
 * single question replaces no choice.
 */
export const replaceHomeTarget = (homeConversationTarget: HomeConversationTarget): void => {
  if (appAtomRegistry.get(askedElsewhereAtom) === null)
    choose(computerPreferences, { homeConversationTarget })
}

/** What the lawyer has chosen for the question that was begun about `begun`. Null if she has chosen nothing else. */
export const useChosenInstead = (begun: HomeConversationTarget | null): HomeConversationTarget | null =>
  useAtomValue(askedElsewhereAtom, (asked) =>
    asked !== null && asked.begun === begun && asked.target !== begun ? asked.target : null
  )

/** For the question on the screen that is seen, unless she has chosen something else for it. */
export const askInCase = (begun: HomeConversationTarget): void =>
  appAtomRegistry.update(askedElsewhereAtom, (now) => (now?.begun === begun ? now : { begun, target: begun }))

/** Call the result to ask about the same again, once another question has been on the screen. */
export const rememberAskedCase = (): (() => void) => {
  const asked = appAtomRegistry.get(askedElsewhereAtom)
  return () => appAtomRegistry.set(askedElsewhereAtom, asked)
}

/** With a case, only if no other question has taken its place. */
export const leaveAskedCase = (begun?: HomeConversationTarget): void =>
  appAtomRegistry.update(askedElsewhereAtom, (now) =>
    begun === undefined || now?.begun === begun ? null : now
  )
