import { useSyncExternalStore } from "react"
import type { ChoiceAnswer } from "../../blocks/choice/choiceAnswers"

type Answers = ReadonlyArray<ChoiceAnswer>

/** Until the app ends; afterwards the user's next message tells what was answered. */
const remembered = new Map<string, Answers>()
const listeners = new Set<() => void>()

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const rememberChoiceAnswer = (key: string, answers: Answers): void => {
  remembered.set(key, answers)
  for (const listener of listeners) listener()
}

export const useChoiceAnswer = (key: string): Answers | null =>
  useSyncExternalStore(subscribe, () => remembered.get(key) ?? null)
