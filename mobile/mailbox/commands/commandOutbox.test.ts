import { expect, it } from "vitest"
import {
  createOfflineCommandOutbox,
  type Delivery,
  type QueuedOfflineCommand,
  retryDelayMs
} from "./commandOutbox"

/** A phone whose file outlasts its starts, and a mailbox that answers as it is told. */
const phone = () => {
  let file: ReadonlyArray<QueuedOfflineCommand> = []
  const state = {
    account: "chen" as string | null,
    now: Date.parse("2026-03-02T08:00:00Z"),
    isDiskFull: false,
    answer: (_: QueuedOfflineCommand): Delivery | Promise<Delivery> => "accepted"
  }
  const asked: Array<string> = []
  const givenUp: Array<string> = []
  let ids = 0
  const start = () =>
    createOfflineCommandOutbox({
      load: async () => file,
      save: async (commands) => {
        if (state.isDiskFull) throw new Error("disk full")
        file = commands
      },
      accountId: () => state.account,
      now: () => state.now,
      makeId: () => `envelope-${(ids += 1)}`,
      deliver: async (command) => {
        asked.push(command.id)
        return state.answer(command)
      },
      onChange: () => undefined,
      onGivenUp: ({ id }) => givenUp.push(id)
    })
  return { state, asked, givenUp, start, waiting: () => file.map(({ id }) => id) }
}

const tick = (id: string, environmentId = "office") => ({
  environmentId,
  id,
  op: "workbench.completeTask" as const,
  payload: { taskId: id, completed: true }
})

it("a command that has to wait holds up what was decided later for the same computer, and nothing else", async () => {
  const { asked, start, state, waiting } = phone()
  state.answer = ({ environmentId }) => (environmentId === "office" ? "later" : "accepted")
  const outbox = start()
  expect(await outbox.enqueue(tick("tick"))).toBe(false)
  expect(await outbox.enqueue(tick("untick"))).toBe(false)
  expect(await outbox.enqueue(tick("home", "home"))).toBe(true)
  expect(asked).toEqual(["tick", "home"])

  state.answer = () => "accepted"
  state.now += retryDelayMs(1) - 1
  expect(await outbox.drain()).toBe(0)
  state.now += 1
  expect(await start().drain()).toBe(2)
  expect(asked).toEqual(["tick", "home", "tick", "untick"])
  expect(waiting()).toEqual([])
})

it("a mailbox that does not answer is asked once, however much waits", async () => {
  const { asked, start, state, waiting } = phone()
  state.answer = () => "unknown"
  const outbox = start()
  for (const id of ["a", "b", "c"]) await outbox.enqueue(tick(id, `computer-${id}`))
  asked.length = 0
  state.answer = () => "away"
  await outbox.drain()
  expect(asked).toEqual(["a"])
  expect(waiting()).toEqual(["a", "b", "c"])
})

it("a command goes out under the account that gave it, also when another is signed in between", async () => {
  const { asked, start, state, waiting } = phone()
  state.answer = () => "unknown"
  const outbox = start()
  await outbox.enqueue(tick("chen's"))
  state.account = null
  await outbox.drain()
  await expect(outbox.enqueue(tick("nobody's"))).rejects.toThrow()
  asked.length = 0

  // She signs out while her own command is being posted: the next one stays.
  state.account = "chen"
  state.answer = () => "unknown"
  await outbox.enqueue(tick("second"))
  asked.length = 0
  state.answer = () => {
    state.account = "li"
    return "accepted"
  }
  expect(await outbox.drain()).toBe(1)
  expect(await outbox.drain()).toBe(0)
  expect(asked).toEqual(["chen's"])
  expect(waiting()).toEqual(["second"])
  await outbox.keepOnly("li")
  expect(waiting()).toEqual([])
})

it("what is decided during a pass, and anew under the same name, is sent once and last", async () => {
  const { asked, start, state, waiting } = phone()
  const posting = Promise.withResolvers<Delivery>()
  state.answer = () => posting.promise
  const outbox = start()
  const first = outbox.enqueue(tick("a"))
  await new Promise((resolve) => setTimeout(resolve))
  const [b, again] = [outbox.enqueue(tick("b")), outbox.enqueue(tick("b"))]
  state.answer = () => "accepted"
  posting.resolve("accepted")
  expect(await Promise.all([first, b, again])).toEqual([true, true, true])
  expect(asked).toEqual(["a", "b"])
  expect(waiting()).toEqual([])
})

it("what will never arrive, and what cannot be kept, is said", async () => {
  const { asked, givenUp, start, state, waiting } = phone()
  state.answer = ({ id }) => (id === "too large" ? "refused" : "accepted")
  const outbox = start()
  await outbox.enqueue(tick("too large"))
  expect(givenUp).toEqual(["too large"])

  state.isDiskFull = true
  asked.length = 0
  await expect(outbox.enqueue(tick("lost"))).rejects.toThrow("disk full")
  state.isDiskFull = false
  await outbox.drain()
  expect(asked).toEqual([])
  expect(waiting()).toEqual([])
})
