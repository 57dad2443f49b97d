import { EnvironmentId, type MessageId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { inspect } from "node:util"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { queuedMessage, queuedTask } from "../queue/queue.testing"
import { groupQueuedThreadMessages, type QueuedThreadMessage } from "../queue/queuedThreadMessage"
import type { Arrival } from "./arrival"
import { createThreadOutboxDrain, type DrainPorts, type MessageSituation } from "./drain"
import type { Sent } from "./sendQueuedMessage"

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const THREAD = { updatedAt: "" } as OrchestrationThread
const AWAKE: MessageSituation = {
  isConnected: true,
  isListLive: true,
  hasListFailed: false,
  isCaseListed: true,
  isCaseAwaited: false,
  thread: THREAD
}

/** A phone whose computers do as `ports` says. What happened is kept in order. */
const phone = (messages: ReadonlyArray<QueuedThreadMessage>, ports: Partial<DrainPorts> = {}) => {
  let queue = messages
  const log: Array<string> = []
  const underWay: Array<ReadonlyArray<MessageId>> = []
  const leave = (message: QueuedThreadMessage) =>
    void (queue = queue.filter(({ messageId }) => messageId !== message.messageId))
  const drain = createThreadOutboxDrain({
    queued: () => groupQueuedThreadMessages(queue),
    isBeingEdited: () => false,
    situationOf: () => AWAKE,
    setDispatching: (ids) => void underWay.push([...ids]),
    send: async (message): Promise<Sent> => {
      // An answer that comes at once would hide that something else can happen before it.
      await new Promise((resolve) => setTimeout(resolve, 10))
      log.push(`sent ${message.text}`)
      return { kind: "taken", message, revision: 0 }
    },
    complete: async (message) => {
      leave(message)
      return true
    },
    giveBack: async (message, reason) => {
      log.push(`back ${message.text}: ${reason}`)
      leave(message)
      return "restored"
    },
    giveBackAsTask: async (message) => {
      log.push(`task ${message.text}`)
      leave(message)
      return "restored"
    },
    takeBack: async (message) => {
      log.push(`taken back ${message.text}`)
      leave(message)
      return "restored"
    },
    arrivalOf: async () => ({ kind: "absent", thread: THREAD }),
    tellUnanswered: () => new Promise(() => {}),
    settle: async (message) => {
      log.push(`settled ${message.text}`)
      leave(message)
      return true
    },
    attachmentsInField: () => null,
    ...ports
  })
  return { drain, log, underWay, left: () => queue.map(({ text }) => text) }
}

const at = (computer: string) => ({
  environmentId: EnvironmentId.make(computer),
  threadId: ThreadId.make(computer)
})

it("delivers two hundred messages in their order, and an awake computer waits for none that sleeps", async () => {
  const messages = Array.from({ length: 200 }, (_, number) =>
    queuedMessage(`${number}`, at(number % 2 === 0 ? "office" : "home"), number)
  )
  const { drain, left, log, underWay } = phone(messages, {
    situationOf: ({ environmentId }) => ({ ...AWAKE, isConnected: environmentId === "office" })
  })
  drain.look()
  await vi.advanceTimersByTimeAsync(1100)
  expect(log).toEqual(messages.filter((_, number) => number % 2 === 0).map(({ text }) => `sent ${text}`))
  expect(left()).toHaveLength(100)
  expect(Math.max(...underWay.map((ids) => ids.length))).toBe(1)
})

it("has one message on its way to each computer", async () => {
  const { drain, underWay } = phone([
    queuedMessage("a", at("office")),
    queuedMessage("b", at("home")),
    queuedMessage("c", { ...at("home"), threadId: ThreadId.make("another") })
  ])
  drain.look()
  drain.look()
  expect(underWay.at(-1)).toEqual(["a", "b"])
  await vi.advanceTimersByTimeAsync(100)
  expect(underWay.at(-1)).toEqual([])
})

it.each([3_600_000, 500])(
  "tries again in time also when the clock is set back by %i ms meanwhile",
  async (ms) => {
    let tries = 0
    const { drain, left } = phone([queuedMessage("a")], {
      send: async (message) =>
        ++tries === 1
          ? { kind: "later", error: { _tag: "RpcClientError" } }
          : { kind: "taken", message, revision: 0 }
    })
    drain.look()
    await vi.advanceTimersByTimeAsync(100)
    vi.setSystemTime(Date.now() - ms)
    await vi.advanceTimersByTimeAsync(2000)
    expect(left()).toEqual([])
  }
)

it("tries again after ever longer waits, also when something throws, and the next one waits behind it", async () => {
  const tries: Array<number> = []
  const warn = vi.spyOn(console, "warn").mockReturnValue()
  const { drain, log } = phone([queuedMessage("a", {}, 1), queuedMessage("b", {}, 2)], {
    send: async (message) => {
      tries.push(Date.now())
      if (tries.length === 2) throw new Error(`No room for "离婚协议"`)
      return tries.length < 5
        ? { kind: "later", error: { _tag: "RpcClientError" } }
        : { kind: "taken", message, revision: 0 }
    }
  })
  drain.look()
  // Other news arrives all the time.
  for (let second = 0; second < 20; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    drain.look()
  }
  const waits = tries.slice(1).map((time, index) => time - tries[index]!)
  expect(waits).toEqual([1000, 2000, 4000, 8000, 0])
  const warned = inspect(warn.mock.calls)
  expect(warned).toContain("delivery failed")
  // The log must not quote the message, even if the error does.
  expect(warned).not.toContain("离婚协议")
  expect(log).toEqual([])
})

it("gives a message back that the computer refuses, or whose setting it refuses again and again", async () => {
  const refusal = new Error("这个模型已停用")
  const { drain, log } = phone([queuedMessage("a", at("office")), queuedMessage("b", at("home"))], {
    send: async (message) =>
      message.text === "a"
        ? { kind: "refused", message, reason: "会话已归档" }
        : { kind: "later", error: refusal }
  })
  drain.look()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(log).toEqual(["back a: 会话已归档", "back b: 这个模型已停用"])
})

it("waits until something leaves the full field, and not only until somebody types", async () => {
  let asked = 0
  let attachments = ["1", "2"]
  const { drain } = phone([queuedMessage("a")], {
    send: async (message) => ({ kind: "refused", message, reason: "" }),
    attachmentsInField: () => attachments,
    giveBack: async () => {
      asked++
      return "blocked"
    }
  })
  drain.look()
  for (let letter = 0; letter < 20; letter++) {
    await vi.advanceTimersByTimeAsync(1000)
    drain.lookAtFields()
  }
  expect(asked).toBe(1)
  attachments = ["1"]
  drain.lookAtFields()
  await vi.advanceTimersByTimeAsync(10)
  expect(asked).toBe(2)
})

const LOST = { mayHaveArrived: true }

it("asks the conversation for a message whose answer was lost, and sends it again only if it is not there", async () => {
  const { drain, log } = phone(
    [
      queuedMessage("a", LOST, 1),
      queuedMessage("b", LOST, 2),
      queuedMessage("c", { ...LOST, isWantedBack: true }, 3)
    ],
    {
      arrivalOf: async ({ text }) => (text === "a" ? { kind: "there" } : { kind: "absent", thread: THREAD })
    }
  )
  drain.look()
  await vi.advanceTimersByTimeAsync(100)
  expect(log).toEqual(["settled a", "sent b", "taken back c"])
})

it("while nobody can say whether one has arrived, it stays, and holds up no other for long", async () => {
  let arrival: Arrival = { kind: "unknown" }
  const arrivalOf = vi.fn(async () => {
    await new Promise((resolve) => setTimeout(resolve, 500))
    return arrival
  })
  const elsewhere = { threadId: ThreadId.make("elsewhere") }
  const messages = [queuedMessage("a", LOST, 1), queuedMessage("b", {}, 2), queuedMessage("c", elsewhere, 3)]
  const { drain, left, log } = phone(messages, { arrivalOf })
  drain.look()
  await vi.advanceTimersByTimeAsync(20_000)
  // Other messages of the same conversation still wait for it, because the network may only be bad.
  expect(log).toEqual(["sent c"])
  await vi.advanceTimersByTimeAsync(60_000)
  expect([log, left()]).toEqual([["sent c", "sent b"], ["a"]])
  expect(arrivalOf.mock.calls.length).toBeLessThan(10)
  arrival = { kind: "there" }
  await vi.advanceTimersByTimeAsync(20_000)
  expect(log.at(-1)).toBe("settled a")
})

it("sends in their order what was written before and after a conversation could be found", async () => {
  let thread: typeof THREAD | null = null
  const messages = [queuedMessage("a", {}, 1)]
  const { drain, log } = phone([], {
    queued: () => groupQueuedThreadMessages(messages),
    situationOf: () => ({ ...AWAKE, thread }),
    arrivalOf: async () => ({ kind: "unknown" }),
    complete: async (message) => messages.splice(messages.indexOf(message), 1).length === 1
  })
  drain.look()
  await vi.advanceTimersByTimeAsync(8000)
  thread = THREAD
  messages.push(queuedMessage("b", {}, 2))
  drain.look()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(log).toEqual(["sent a", "sent b"])
})

it("tells once that a conversation does not answer, and gives the message back when the user waits no more", async () => {
  let waitNoMore = () => {}
  const tellUnanswered = vi.fn(() => new Promise<void>((resolve) => void (waitNoMore = resolve)))
  const { drain, log } = phone([queuedMessage("a")], {
    situationOf: () => ({ ...AWAKE, thread: null }),
    arrivalOf: async () => ({ kind: "unknown" }),
    tellUnanswered
  })
  drain.look()
  await vi.advanceTimersByTimeAsync(5000)
  expect(tellUnanswered).not.toBeCalled()
  await vi.advanceTimersByTimeAsync(300_000)
  expect([tellUnanswered.mock.calls.length, log]).toEqual([1, []])
  waitNoMore()
  await vi.advanceTimersByTimeAsync(0)
  expect(log).toEqual(["task a"])
})

it("never sends again what was taken, also when it cannot leave the queue yet", async () => {
  const isStuck = async () => false
  const { drain, log } = phone([queuedMessage("a")], { complete: isStuck, settle: isStuck })
  drain.look()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(log).toEqual(["sent a"])
})

it("tries only to remove what was taken, so that it holds up nothing behind it", async () => {
  const { drain, log } = phone([queuedMessage("a", {}, 1), queuedMessage("b", {}, 2)], {
    complete: () => Promise.reject(new Error("disk full"))
  })
  drain.look()
  await vi.advanceTimersByTimeAsync(1500)
  expect(log).toEqual(["sent a", "settled a", "sent b"])
})

it.each([
  ["its conversation was deleted", queuedMessage("a"), { thread: null }, "gone", "task a"],
  ["its conversation was archived", queuedMessage("a"), { thread: null }, "absent", "sent a"],
  ["its case was deleted", queuedTask("a"), { thread: null, isCaseListed: false }, "gone", "task a"],
  ["the task has a thread by now", queuedTask("a"), {}, "there", "settled a"]
] as const)("drops nothing when %s", async (_, message, situation, kind, outcome) => {
  const { drain, log } = phone([message], {
    situationOf: () => ({ ...AWAKE, ...situation }),
    arrivalOf: async () => ({ kind, thread: THREAD })
  })
  drain.look()
  await vi.advanceTimersByTimeAsync(100)
  expect(log).toEqual([outcome])
})

it("sends a new task whose case is still there", async () => {
  const { drain, log } = phone([queuedTask("a")], { situationOf: () => ({ ...AWAKE, thread: null }) })
  drain.look()
  await vi.advanceTimersByTimeAsync(100)
  expect(log).toEqual(["sent a"])
})

it("asks the computer itself if a case stays missing in its list, and nothing says that it was deleted", async () => {
  const missing = { ...AWAKE, thread: null, isCaseListed: false, isCaseAwaited: true }
  let situation = missing
  const { drain, log } = phone([queuedTask("a")], { situationOf: () => situation })
  // Between the second and the third step, the computer starts anew, and has to find its cases again.
  for (situation of [missing, { ...missing, isConnected: false }, missing]) {
    drain.look()
    await vi.advanceTimersByTimeAsync(20_000)
    expect(log).toEqual([])
  }
  await vi.advanceTimersByTimeAsync(20_000)
  expect(log).toEqual(["sent a"])
})

it("leaves alone what is open in an editor, and a task that says nothing yet", async () => {
  const { drain, log } = phone(
    [queuedMessage("edited"), { ...queuedTask("b"), text: " ", projectId: ProjectId.make("case") }],
    {
      isBeingEdited: ({ text }) => text === "edited",
      situationOf: () => ({ ...AWAKE, thread: null })
    }
  )
  drain.look()
  await vi.advanceTimersByTimeAsync(100)
  expect(log).toEqual([])
})
