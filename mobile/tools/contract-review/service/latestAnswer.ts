import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"

interface LatestAnswer<Answer> {
  readonly answer: Answer | null
  /** Why the last question failed. An earlier answer stays. */
  readonly error: unknown
  readonly isAsking: boolean
}

/**
 * The latest answer to a question that is repeated without waiting for the one before. Over a slow connection the
 * answers may overlap, so one counts unless a later question has already been answered.
 */
export const createLatestAnswer = <Answer>(ask: () => Promise<Answer>) => {
  const atom = Atom.make<LatestAnswer<Answer>>({ answer: null, error: null, isAsking: true })
  let asked = 0
  let answered = 0
  let underWay = 0

  const show = (change: Partial<LatestAnswer<Answer>>) =>
    appAtomRegistry.update(atom, (now) => ({ ...now, ...change, isAsking: underWay > 0 }))

  return {
    atom,
    refresh: async (): Promise<void> => {
      const question = ++asked
      underWay++
      show({})
      try {
        const answer = await ask()
        underWay--
        if (question < answered) return show({})
        answered = question
        show({ answer, error: null })
      } catch (error) {
        underWay--
        show(question > answered ? { error } : {})
      }
    },
    /**
     * Changes the answer after news that did not come from `ask`. Questions that were asked before it are ignored when they are
     * answered, because they may not know of it yet.
     */
    change: (changed: (answer: Answer) => Answer): void => {
      const { answer } = appAtomRegistry.get(atom)
      if (answer === null) return
      answered = asked + 1
      asked = answered
      show({ answer: changed(answer) })
    }
  }
}
