import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { expect, it } from "vitest"
import { createLatestAnswer } from "./latestAnswer"

/** A computer that answers each question when the test says so. */
const setup = () => {
  const questions: Array<PromiseWithResolvers<string>> = []
  const run = createLatestAnswer(() => {
    const question = Promise.withResolvers<string>()
    questions.push(question)
    return question.promise
  })
  appAtomRegistry.mount(run.atom)
  const ended: Array<Promise<void>> = []
  return {
    ask: () => ended.push(run.refresh()),
    change: run.change,
    known: () => appAtomRegistry.get(run.atom),
    answer: async (index: number, answer: string) => {
      questions[index]!.resolve(answer)
      await ended[index]
    },
    fail: async (index: number) => {
      questions[index]!.reject("lost")
      await ended[index]
    }
  }
}

it("goes on over a connection on which no answer comes before the next question", async () => {
  const { answer, ask, known } = setup()
  for (let question = 0; question < 3; question++) ask()
  await answer(0, "1/10")
  expect(known()).toEqual({ answer: "1/10", error: null, isAsking: true })
  await answer(2, "3/10")
  await answer(1, "2/10")
  expect(known()).toEqual({ answer: "3/10", error: null, isAsking: false })
})

it("keeps what was there when a later question fails, and says nothing of an earlier one that does", async () => {
  const { answer, ask, fail, known } = setup()
  for (let question = 0; question < 3; question++) ask()
  await answer(1, "2/10")
  await fail(0)
  expect(known().error).toBeNull()
  await fail(2)
  expect(known()).toEqual({ answer: "2/10", error: "lost", isAsking: false })
})

it("does not take back a decision when an answer comes that was asked for before", async () => {
  const { answer, ask, change, known } = setup()
  ask()
  await answer(0, "pending")
  ask()
  change(() => "adopted")
  await answer(1, "pending")
  expect(known().answer).toBe("adopted")
})
