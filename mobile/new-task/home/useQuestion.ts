import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useEffect, useEffectEvent, useLayoutEffect } from "react"
import { type AddressedQuestion, questionAddress } from "../../composer/questionAddress"
import { computerPreferences } from "../../connection/computers/computerPreferences"
import { EMPTY_DRAFT, isBlank } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { openQuestion, showInTab, tabQuestionAtom } from "../../outbox/drafts/openQuestions"
import {
  beginQuestionIn,
  halfWrittenFor,
  placeOf,
  type QuestionPlace,
  targetOf
} from "../../outbox/drafts/questions"
import { choose, usePreferences } from "../../persistence/preferences/preferencesState"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { moveQuestion } from "../flow/moveQuestion"
import { placeOfQuestionAtom, questionAtom } from "../flow/newTaskFlow"
import { useKeptQuestion } from "../flow/useKeptQuestion"
import { useSettledPlace } from "./useSettledPlace"

interface Field {
  /** The key of the question that the field shows. Null if it has shown none yet. */
  readonly question: string | null
  /** Where the field's last question went. Undefined until that has been read. */
  readonly lastPlace: QuestionPlace | undefined
  /** Has the field show another question. */
  readonly show: (question: string) => void
  /** Keeps where the question goes, as `lastPlace`. */
  readonly remember: (place: QuestionPlace) => void
}

/**
 * The question in a field: its key, or null until there is one. It goes where its draft says. If there is no draft, a question begins
 * where the last one went: nothing had been written when the app ended, or the question's computer was removed with its drafts.
 */
const useQuestionIn = ({ lastPlace, question, remember, show }: Field): string | null => {
  const isThere = useAtomValue(questionAtom(question ?? ""), (draft) => draft !== EMPTY_DRAFT)
  const shown = isThere ? question : null
  const own = useAtomValue(placeOfQuestionAtom(question ?? ""))
  const asked = isThere ? own : lastPlace
  const possible = useSettledPlace(asked)

  const fill = useEffectEvent((place: QuestionPlace, draftKey: string | null, areDraftsRead: boolean) => {
    if (!isBlank(getComposerDraftSnapshot(draftKey ?? ""))) return
    // What is half-written for a computer still goes there, even if a new question would go to the phone by now.
    const halfWritten = areDraftsRead ? (halfWrittenFor(asked ?? place) ?? halfWrittenFor(place)) : null
    if (halfWritten !== null) show(halfWritten)
    else if (draftKey === null) show(beginQuestionIn(place))
    else moveQuestion(draftKey, place)
  })
  // An empty field is filled when the lawyer comes there or chooses another place, and once her drafts have been read after a new
  // start. It is not while she writes, and has perhaps just deleted all to begin anew.
  const isSeen = useIsSeen()
  const areDraftsRead = useAtomValue(composerDrafts.isReadAtom)
  const isPlaceKnown = possible !== undefined
  const { environmentId, projectId } = possible ?? {}
  useLayoutEffect(() => {
    if (!isSeen || !isPlaceKnown) return
    fill(environmentId && projectId ? { environmentId, projectId } : null, shown, areDraftsRead)
  }, [areDraftsRead, environmentId, isPlaceKnown, isSeen, projectId, shown])

  const keepPlace = useEffectEvent(remember)
  useEffect(() => {
    if (isThere) keepPlace(own)
  }, [isThere, own])
  return shown
}

/** The question in the tab of conversations. The next one goes where the last one went. */
export const useTabQuestion = (): string | null => {
  const question = useAtomValue(tabQuestionAtom)
  const chosen = usePreferences(computerPreferences)
  return useQuestionIn({
    question,
    lastPlace: chosen === null ? undefined : placeOf(chosen.homeConversationTarget ?? { kind: "quick" }),
    show: showInTab,
    remember: (place) => choose(computerPreferences, { homeConversationTarget: targetOf(place) })
  })
}

/** The question on a screen of its own, which has the question's key and its place in the address. */
export const useOwnQuestion = ({ place, question: given }: AddressedQuestion): string | null => {
  const navigation = useNavigation()
  const question = useKeptQuestion(given)
  useEffect(() => (question === null ? undefined : openQuestion(question)), [question])
  return useQuestionIn({
    question,
    lastPlace: place,
    show: (next) => navigation.setParams({ question: next }),
    remember: (next) => navigation.setParams(questionAddress(next))
  })
}
