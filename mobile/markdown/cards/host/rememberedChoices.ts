import { makeListeners } from "@quarnix/shared/listeners"
import { useSyncExternalStore } from "react"
import type { ChoiceAnswer } from "../../blocks/choice/choiceAnswers"

type Answers = ReadonlyArray<ChoiceAnswer>

/** Until the app ends; afterwards the user's next message tells what was answered. */
const remembered = new Map<string, Answers>()
const { subscribe, tell } = makeListeners()

export const rememberChoiceAnswer = (key: string, answers: Answers): void => {
  remembered.set(key, answers)
  tell()
}

export const useChoiceAnswer = (key: string): Answers | null =>
  useSyncExternalStore(subscribe, () => remembered.get(key) ?? null)
