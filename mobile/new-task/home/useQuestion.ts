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
import { useSettledPlace } from "./useSettledPlace"

interface Field {
  /** The key of the question that the field shows. */
  readonly question: string | null
  /** Where the question goes if its draft is not there. Undefined until that has been read. */
  readonly place: QuestionPlace | undefined
  /** Has the field show another question. */
  readonly show: (question: string) => void
  /** Keeps where the question goes, for `place`. */
  readonly remember: (place: QuestionPlace) => void
}

/**
 * The question in a field: its key, or null until there is one. The question goes where its draft says, and only the lawyer
 * changes that. The draft may be gone: nothing had been written when the app ended, or the question's computer was removed.
 */
const useQuestionIn = ({ place: remembered, question, remember, show }: Field): string | null => {
  const isThere = useAtomValue(questionAtom(question ?? ""), (draft) => draft !== EMPTY_DRAFT)
  const own = useAtomValue(placeOfQuestionAtom(question ?? ""))
  const asked = isThere ? own : remembered
  const place = useSettledPlace(asked)

  const goOn = useEffectEvent((settled: QuestionPlace, draftKey: string | null, areDraftsRead: boolean) => {
    if (asked === undefined || !isBlank(getComposerDraftSnapshot(draftKey ?? ""))) return
    const halfWritten = areDraftsRead ? (halfWrittenFor(asked) ?? halfWrittenFor(settled)) : null
    if (halfWritten !== null) show(halfWritten)
    else if (draftKey === null) show(beginQuestionIn(settled))
    else moveQuestion(draftKey, settled)
  })
  // What is half-written for the same place comes into an empty field when the lawyer comes there, or chooses another place, and
  // once it has been read after a new start. It does not while she writes, and has perhaps just deleted all to begin anew.
  const isSeen = useIsSeen()
  const areDraftsRead = useAtomValue(composerDrafts.isReadAtom)
  const isPlaceKnown = place !== undefined
  const { environmentId, projectId } = place ?? {}
  const shown = isThere ? question : null
  useLayoutEffect(() => {
    if (!isSeen || !isPlaceKnown) return
    goOn(environmentId && projectId ? { environmentId, projectId } : null, shown, areDraftsRead)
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
    place: chosen === null ? undefined : placeOf(chosen.homeConversationTarget ?? { kind: "quick" }),
    show: showInTab,
    remember: (place) => choose(computerPreferences, { homeConversationTarget: targetOf(place) })
  })
}

/** The question on a screen of its own, which has the question's key and its place in the address. */
export const useOwnQuestion = ({ place, question }: AddressedQuestion): string | null => {
  const navigation = useNavigation()
  useEffect(() => (question === null ? undefined : openQuestion(question)), [question])
  return useQuestionIn({
    question,
    place,
    show: (next) => navigation.setParams({ question: next }),
    remember: (next) => navigation.setParams(questionAddress(next))
  })
}
