import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it, vi } from "vitest"
import { createOfflineCommandOutbox, type Delivery, retryDelayMs } from "./commandOutbox"
import type { QueuedOfflineCommand, Receipt } from "./queuedCommand"

/** A phone whose file outlasts its starts, and a mailbox that answers as it is told. */
const phone = () => {
  let file: ReadonlyArray<QueuedOfflineCommand> = []
  const state = {
    account: "chen" as string | null,
    now: Date.parse("2026-03-02T08:00:00Z"),
    isDiskFull: false,
    /** The lawyer's answer when she is asked about a command that was given up or is old. */
    word: async () => false,
    answer: (_: QueuedOfflineCommand): Delivery | Promise<Delivery> => "posted"
  }
  const asked: Array<string> = []
  const called: Array<string> = []
  const done: Array<string> = []
  /** The commands that computers themselves have answered. */
  const answered: Array<string> = []
  const givenUp: Array<string> = []
  /** The computers that are connected, and what each says to a command. */
  const connected = new Map<string, "done" | { readonly reason: string }>()
  const receipts = new Map<string, Receipt>()
  /** The envelopes that the mailbox was asked about. */
  const followed: Array<string> = []
  let ids = 0
  const start = () =>
    createOfflineCommandOutbox({
      load: async () => file,
      save: async (commands) => {
        if (state.isDiskFull) throw new Error("disk full")
        file = commands
      },
      noteUnsaved: () => undefined,
      accountId: () => state.account,
      now: () => state.now,
      makeId: () => `envelope-${(ids += 1)}`,
      call: async ({ environmentId, id }) => {
        const answer = connected.get(environmentId) ?? null
        if (answer !== null) called.push(id)
        return answer
      },
      isConnected: (environmentId) => connected.has(environmentId),
      post: async (command) => {
        asked.push(command.id)
        return state.answer(command)
      },
      receipts: async (envelopeIds) => {
        followed.push(...envelopeIds)
        return receipts
      },
      onChange: () => undefined,
      isOld: ({ createdAt }) => state.now - Date.parse(createdAt) > 86_400_000,
      ask: (commands) => {
        givenUp.push(commands.map(({ givenUp: why, id }) => (why == null ? id : `${id}: ${why}`)).join(", "))
        return state.word()
      },
      onDone: ({ id }) => done.push(id),
      onAnswered: ({ id }, refusal) => answered.push(refusal === null ? id : `${id}: ${refusal.reason}`)
    })
  return {
    state,
    answered,
    asked,
    called,
    connected,
    done,
    followed,
    givenUp,
    receipts,
    start,
    /** What has not left the phone. */
    waiting: () => file.flatMap((command) => (command.state === "posted" ? [] : [command.id])),
    envelopeOf: (id: string) => file.find((command) => command.id === id)!.envelopeId
  }
}

type Outbox = ReturnType<typeof createOfflineCommandOutbox>

const queue = async (outbox: Outbox, command: Parameters<Outbox["enqueue"]>[0]) => {
  const { sent } = await outbox.enqueue(command)
  await sent
}

const tick = (id: string, environmentId = "office") => ({
  environmentId,
  id,
  op: "workbench.completeTask" as const,
  payload: { taskId: id, completed: true }
})

it("a command that has to wait holds up what was decided later for the same computer, and nothing else", async () => {
  const { asked, start, state, waiting } = phone()
  state.answer = ({ environmentId }) => (environmentId === "office" ? "later" : "posted")
  const outbox = start()
  await queue(outbox, tick("tick"))
  await queue(outbox, tick("untick"))
  await queue(outbox, tick("home", "home"))
  expect(asked).toEqual(["tick", "home"])

  state.now += retryDelayMs(1) - 1
  expect(await outbox.drain()).toBe(0)
  state.now += 1
  state.answer = ({ id }) => (id === "tick" ? "later" : "posted")
  expect(await outbox.drain()).toBe(0)

  state.answer = () => "posted"
  state.now += retryDelayMs(2) - 1
  expect(await outbox.drain()).toBe(0)
  state.now += 1
  expect(await start().drain()).toBe(2)
  expect(asked).toEqual(["tick", "home", "tick", "tick", "untick"])
  expect(waiting()).toEqual([])
})

it("a mailbox that does not answer is asked once, however much waits", async () => {
  const { asked, start, state, waiting } = phone()
  state.answer = () => "unknown"
  const outbox = start()
  for (const id of ["a", "b", "c"]) await queue(outbox, tick(id, `computer-${id}`))
  asked.length = 0
  state.answer = () => "away"
  await outbox.drain()
  expect(asked).toEqual(["a"])
  expect(waiting()).toEqual(["a", "b", "c"])
})

it("a command goes out under the account that gave it, also when another is signed in between", async () => {
  const { asked, envelopeOf, followed, start, state, waiting } = phone()
  state.answer = () => "unknown"
  const outbox = start()
  await queue(outbox, tick("chen's"))
  state.account = null
  await outbox.drain()
  await expect(outbox.enqueue(tick("nobody's"))).rejects.toThrow()
  asked.length = 0

  // The user signs out while the first command is being posted: the next one stays.
  state.account = "chen"
  state.answer = () => "unknown"
  await queue(outbox, tick("second"))
  asked.length = 0
  state.answer = () => {
    state.account = "li"
    return "posted"
  }
  expect(await outbox.drain()).toBe(1)
  expect(await outbox.drain()).toBe(0)
  expect(asked).toEqual(["chen's"])
  state.answer = () => "unknown"
  await queue(outbox, tick("li's"))
  expect(waiting()).toEqual(["second", "li's"])
  followed.length = 0
  await outbox.drain()
  expect(followed).toEqual([envelopeOf("li's")])
  // Li has removed that computer. Chen's decisions for it are sent once he signs in again.
  await outbox.clearEnvironment(EnvironmentId.make("office"))
  expect(waiting()).toEqual(["second"])
  Object.assign(state, { account: "chen", answer: () => "posted", now: state.now + 3_600_000 })
  await outbox.drain()
  expect(waiting()).toEqual([])
})

it("what is decided during a pass, and anew under the same name, is sent once and last", async () => {
  const { asked, start, state, waiting } = phone()
  const posting = Promise.withResolvers<Delivery>()
  state.answer = () => posting.promise
  const outbox = start()
  const first = queue(outbox, tick("a"))
  await new Promise((resolve) => setTimeout(resolve))
  const [b, again] = [queue(outbox, tick("b")), queue(outbox, tick("b"))]
  state.answer = () => "posted"
  posting.resolve("posted")
  await Promise.all([first, b, again])
  expect(asked).toEqual(["a", "b"])
  expect(waiting()).toEqual([])
})

it("what will never arrive, and what cannot be kept, is said", async () => {
  const { asked, givenUp, start, state, waiting } = phone()
  state.answer = ({ id }) => (id === "too large" ? "refused" : "posted")
  const outbox = start()
  await queue(outbox, tick("too large"))
  expect(givenUp).toEqual(["too large"])

  state.isDiskFull = true
  asked.length = 0
  await expect(outbox.enqueue(tick("lost"))).rejects.toThrow("disk full")
  state.isDiskFull = false
  await outbox.drain()
  expect(asked).toEqual([])
  expect(waiting()).toEqual([])

  // If the new command can't be saved, the earlier one with the same id is kept.
  state.answer = () => "unknown"
  await queue(outbox, tick("kept"))
  state.isDiskFull = true
  await expect(outbox.enqueue(tick("kept"))).rejects.toThrow("disk full")
  state.isDiskFull = false
  state.answer = () => "posted"
  expect(await outbox.drain()).toBe(1)
})

it("what lies in the mailbox counts as waiting until the computer has taken it, and nothing overtakes it", async () => {
  const { asked, called, connected, done, envelopeOf, givenUp, receipts, start } = phone()
  const outbox = start()
  await queue(outbox, tick("tick"))
  connected.set("office", "done")
  await queue(outbox, tick("untick"))
  expect([asked, called, done]).toEqual([["tick", "untick"], [], []])

  receipts.set(envelopeOf("tick"), "delivered").set(envelopeOf("untick"), "expired")
  await start().drain()
  expect([done, givenUp]).toEqual([["tick"], ["untick"]])
  await queue(start(), tick("again"))
  expect([called, done]).toEqual([["again"], ["tick", "again"]])
})

it("what a connected computer leaves in its mailbox is given to the computer itself, and holds up nothing more", async () => {
  const { asked, called, connected, givenUp, receipts, start, state } = phone()
  const outbox = start()
  await queue(outbox, tick("old"))
  receipts.set("envelope-1", "pending")
  state.now += 3_600_000
  await outbox.drain()
  connected.set("office", "done")
  await queue(outbox, tick("new"))
  receipts.set("envelope-2", "pending")
  // Most computers fetch their letters within that time.
  state.now += 299_000
  await outbox.drain()
  expect([asked, called]).toEqual([["old", "new"], []])
  state.now += 300_000
  await outbox.drain()
  await queue(outbox, tick("next"))
  expect([asked, called, givenUp]).toEqual([["old", "new"], ["old", "new", "next"], []])
})

it("of what was decided on a card, a computer that took it is asked what came of it, also after a restart", async () => {
  const { answered, asked, called, connected, done, envelopeOf, givenUp, receipts, start, waiting } = phone()
  const decision = (id: string) => ({
    environmentId: "office",
    id,
    op: "assistant.decide" as const,
    payload: {}
  })
  const outbox = start()
  await queue(outbox, decision("fee"))
  await queue(outbox, decision("letter"))
  receipts.set(envelopeOf("fee"), "delivered").set(envelopeOf("letter"), "delivered")
  await outbox.drain()
  expect([done, answered]).toEqual([["fee", "letter"], []])
  receipts.clear()

  // New decisions are not held up by these commands, and neither of them is sent again.
  connected.set("office", "done")
  const restarted = start()
  await queue(restarted, tick("later"))
  expect([asked, called]).toEqual([
    ["fee", "letter"],
    ["fee", "letter", "later"]
  ])
  expect([done, answered, givenUp, waiting()]).toEqual([
    ["fee", "letter", "later"],
    ["fee", "letter", "later"],
    [],
    []
  ])
})

it("a computer that wakes during a pass does not hear of the undoing before it has read of the tick", async () => {
  const { asked, called, connected, start, state } = phone()
  state.answer = () => "unknown"
  const outbox = start()
  await queue(outbox, tick("tick"))
  await queue(outbox, tick("untick"))
  asked.length = 0
  state.answer = () => {
    connected.set("office", "done")
    return "posted"
  }
  await outbox.drain()
  expect([asked, called]).toEqual([["tick", "untick"], []])
})

it("what a mailbox has forgotten is sent once more, for nobody may have come for it", async () => {
  const { asked, called, connected, done, envelopeOf, receipts, start } = phone()
  await queue(start(), tick("hearing", "office"))
  await queue(start(), tick("taken", "home"))
  receipts.set(envelopeOf("hearing"), "unknown").set(envelopeOf("taken"), "unknown")
  connected.set("office", "done")
  asked.length = 0
  await start().drain()
  expect([asked, called, done]).toEqual([["taken"], ["hearing"], ["hearing"]])
  // If the mailbox forgets everything, the command must still not be sent for ever.
  await start().drain()
  expect([asked, done]).toEqual([["taken"], ["hearing", "taken"]])
})

it("a mailbox that never had a command has not forgotten it, and one that has may have given it to the computer", async () => {
  const { done, envelopeOf, receipts, start, state } = phone()
  state.answer = () => "away"
  const outbox = start()
  await queue(outbox, tick("tick"))
  receipts.set(envelopeOf("tick"), "unknown")
  state.now += retryDelayMs(1)
  const posted: Array<unknown> = []
  state.answer = ({ isAsked }) => {
    posted.push(isAsked)
    return "posted"
  }
  await outbox.drain()
  await outbox.drain()
  expect([posted, done]).toEqual([[false, true], []])
})

it("a computer that comes while the mailbox is asked gets at once what waits", async () => {
  const { asked, connected, done, start, state } = phone()
  const answer = Promise.withResolvers<Delivery>()
  state.answer = () => answer.promise
  const outbox = start()
  const queued = queue(outbox, tick("tick"))
  await vi.waitFor(() => expect(asked).toEqual(["tick"]))
  connected.set("office", "done")
  void outbox.drain()
  answer.resolve("away")
  await queued
  await vi.waitFor(() => expect(done).toEqual(["tick"]))
})

it("a mailbox that fails is tried again after half a minute, then ever later, and every quarter of an hour", () => {
  expect([1, 2, 3, 6, 50].map(retryDelayMs)).toEqual([30_000, 60_000, 120_000, 900_000, 900_000])
})

it("a connected computer is asked itself, also while the mailbox does not answer", async () => {
  const { asked, called, connected, done, givenUp, start, state, waiting } = phone()
  state.answer = () => "away"
  connected.set("home", "done").set("archive", { reason: "这项待办已经不在了" })
  const outbox = start()
  await outbox.enqueue(tick("a", "office"))
  await outbox.enqueue(tick("b", "home"))
  await queue(outbox, tick("c", "archive"))
  expect([asked, called]).toEqual([["a"], ["b", "c"]])
  expect([done, givenUp, waiting()]).toEqual([["b"], ["c: 这项待办已经不在了"], ["a"]])

  // The computer is back before the next attempt at the mailbox is due.
  connected.set("office", "done")
  await outbox.drain()
  expect([asked, done, waiting()]).toEqual([["a"], ["b", "a"], []])
})

it("a computer that is back is asked at once, but for what its mailbox took without an answer", async () => {
  const { asked, called, connected, envelopeOf, receipts, start, state, waiting } = phone()
  state.answer = () => "away"
  const outbox = start()
  await queue(outbox, tick("taken", "office"))
  await queue(outbox, tick("lost", "home"))
  receipts.set(envelopeOf("taken"), "pending").set(envelopeOf("lost"), "unknown")
  connected.set("office", "done").set("home", "done")
  // If the phone also sent the tick directly, the computer would later repeat it from its mailbox, and undo the change in
  // between.
  state.answer = () => "posted"
  await queue(outbox, tick("untick", "office"))
  expect([called, asked]).toEqual([["lost"], ["taken", "lost", "untick"]])
  expect(waiting()).toEqual([])
})

it("what is done leaves the file as soon as the disk has room, and holds up nothing meanwhile", async () => {
  const { called, connected, start, state, waiting } = phone()
  state.answer = () => "unknown"
  const outbox = start()
  await queue(outbox, tick("a", "office"))
  await queue(outbox, tick("b", "home"))
  connected.set("office", "done").set("home", "done")
  state.isDiskFull = true
  await outbox.drain()
  expect([called, waiting()]).toEqual([
    ["a", "b"],
    ["a", "b"]
  ])
  state.isDiskFull = false
  await outbox.drain()
  expect([called, waiting()]).toEqual([["a", "b"], []])
})

it("what a computer was asked for is found waiting only where the app ended before the answer", async () => {
  const { asked, called, connected, start, waiting } = phone()
  const outbox = start()
  connected.set("office", "done")
  const answered = await outbox.hold(tick("answered"))
  const unheard = await outbox.hold(tick("unheard"))
  expect(waiting()).toEqual(["answered", "unheard"])
  // Later commands wait for this one, and no other pass sends it too.
  const later = queue(outbox, tick("later"))
  await outbox.drain()
  expect([asked, called]).toEqual([[], []])
  await answered.letGo()
  expect(waiting()).toEqual(["unheard", "later"])

  await start().drain()
  expect(called).toEqual(["unheard", "later"])
  called.length = 0
  await unheard.leaveWaiting()
  await later
  await outbox.drain()
  expect([called, waiting()]).toEqual([["unheard", "later"], []])
})

it("what was given up waits on the disk for the lawyer's word, and holds up nothing meanwhile", async () => {
  const { asked, envelopeOf, givenUp, start, state, waiting } = phone()
  state.answer = ({ id }) => (id === "hearing" ? "refused" : "posted")
  state.word = () => new Promise(() => undefined)
  const ended = start()
  await queue(ended, tick("hearing"))
  await queue(ended, tick("later"))
  await ended.drain()
  expect([asked, givenUp]).toEqual([["hearing", "later"], ["hearing"]])

  // The lawyer reads it only after the next start, and has it sent again: in a new letter, as the old one is done with.
  const letter = envelopeOf("hearing")
  state.answer = () => "posted"
  state.word = async () => true
  const outbox = start()
  await outbox.drain()
  await vi.waitFor(() => expect(waiting()).toEqual([]))
  expect([asked, givenUp]).toEqual([
    ["hearing", "later", "hearing"],
    ["hearing", "hearing"]
  ])
  expect(envelopeOf("hearing")).not.toBe(letter)
})

it("what fails is told only to the lawyer whose command it is, and not once its computer is removed", async () => {
  const { asked, givenUp, start, state } = phone()
  const answer = Promise.withResolvers<Delivery>()
  state.answer = () => answer.promise
  const outbox = start()
  const queued = queue(outbox, tick("removed"))
  await vi.waitFor(() => expect(asked).toEqual(["removed"]))
  await outbox.clearEnvironment(EnvironmentId.make("office"))
  answer.resolve("refused")
  await queued
  state.answer = () => {
    state.account = "li"
    return "refused"
  }
  await queue(outbox, tick("chen's"))
  expect(givenUp).toEqual([])
  state.account = "chen"
  await outbox.drain()
  expect(givenUp).toEqual(["chen's"])
})

it("what a computer has refused goes there again as something new", async () => {
  const { called, connected, done, givenUp, start, state, waiting } = phone()
  connected.set("office", { reason: "案件已归档" })
  state.word = async () => {
    connected.set("office", "done")
    return true
  }
  const payload = { commandId: "task", projectId: "p", title: "答辩状", dueOn: null }
  await queue(start(), { environmentId: "office", id: "task", op: "workbench.createTask", payload })
  await vi.waitFor(() => expect(waiting()).toEqual([]))
  expect([givenUp, called, done]).toEqual([
    ["task: 案件已归档"],
    ["task", done[0]],
    [expect.not.stringMatching("task")]
  ])
})

it("what is old goes out with the lawyer's word alone, and before what was decided later", async () => {
  const { asked, givenUp, start, state, waiting } = phone()
  const word = Promise.withResolvers<boolean>()
  const pressedAt = state.now
  state.answer = () => "unknown"
  await queue(start(), tick("tick"))
  await queue(start(), tick("untick"))
  state.now += 3 * 86_400_000
  state.answer = ({ createdAt }) => (Date.parse(createdAt) === pressedAt ? "old" : "posted")
  state.word = () => word.promise
  asked.length = 0
  const outbox = start()
  await outbox.drain()
  await outbox.drain()
  // Both commands are in one question.
  expect([asked, givenUp, waiting()]).toEqual([["tick"], ["tick, untick"], ["tick", "untick"]])
  word.resolve(true)
  await vi.waitFor(() => expect(waiting()).toEqual([]))
  expect(asked).toEqual(["tick", "tick", "untick"])
})

it("what she wants done after all is not asked about again by a pass that another computer holds up", async () => {
  const { givenUp, start, state } = phone()
  const [word, answer] = [Promise.withResolvers<boolean>(), Promise.withResolvers<Delivery>()]
  state.answer = () => "unknown"
  const outbox = start()
  await queue(outbox, tick("letter", "home"))
  await queue(outbox, tick("tick"))
  state.now += 3 * 86_400_000
  state.word = () => word.promise
  state.answer = ({ createdAt, environmentId }) =>
    environmentId === "home" ? "later" : state.now - Date.parse(createdAt) > 86_400_000 ? "old" : "posted"
  await outbox.drain()
  expect(givenUp).toEqual(["tick"])
  // The next pass is at the other computer while the lawyer answers.
  state.now += retryDelayMs(1)
  const { answer: say } = state
  state.answer = (command) => (command.environmentId === "home" ? answer.promise : say(command))
  const passed = outbox.drain()
  await new Promise((resolve) => setTimeout(resolve))
  word.resolve(true)
  await new Promise((resolve) => setTimeout(resolve))
  answer.resolve("later")
  await passed
  expect(givenUp).toEqual(["tick"])
})

it("what cannot be saved as waiting goes out to nobody", async () => {
  const { called, connected, start, state, waiting } = phone()
  const outbox = start()
  state.isDiskFull = true
  const unheard = await outbox.hold(tick("unheard"))
  await expect(unheard.leaveWaiting()).rejects.toThrow("disk full")
  state.isDiskFull = false
  connected.set("office", "done")
  await outbox.drain()
  expect([called, waiting()]).toEqual([[], []])
})
