import * as Effect from "effect/Effect"
import { fork } from "node:child_process"
import { randomUUID } from "node:crypto"
import { holdLimit } from "../scripts/limits.ts"
import { Phone, type PhoneSocket } from "./computers/phone.testing.ts"
import { startTestSandbox } from "./computers/sandbox.testing.ts"

// Many phones on one computer, each following a conversation in which the agent writes. The computer runs in a
// process of its own, so that its memory is counted alone.

const PHONES = 20
const THREADS = 500
/** Between two pieces of an answer, as a person sees it. */
const PACE_MS = 60
const MOST_MEMORY_MB = 400
/** From the moment an event is recorded until the phone has it, for 95 of 100. */
const MOST_DELAY_MS = 50
const GIVE_UP_MS = 60_000

const serve = async () => {
  const { office, stop } = await startTestSandbox({ agentPaceMs: PACE_MS })
  const answers: Record<string, () => Promise<unknown>> = {
    memory: async () => process.memoryUsage().rss,
    "pairing link": async () => {
      await Effect.runPromise(office.renewPairingLink)
      return (await Effect.runPromise(office.state)).pairingLink
    }
  }
  process.on("message", (question) => {
    void answers[String(question)]?.().then((answer) => process.send?.(answer))
  })
  process.once("disconnect", () => void stop().then(() => process.exit()))
  process.send?.("ready")
}

const createThread = (projectId: string, title: string, now: string) => ({
  projectId,
  title,
  modelSelection: { instanceId: "veskora", model: "wulan-pro" },
  runtimeMode: "full-access",
  interactionMode: "default",
  branch: null,
  worktreePath: null,
  createdAt: now
})

interface Followed {
  readonly sequences: Array<number>
  readonly delays: Array<number>
  text: string
}

/** Starts an answer, and reads it to its end. */
const follow = (socket: PhoneSocket, threadId: string): Promise<Followed> =>
  new Promise((resolve) => {
    const seen: Followed = { sequences: [], delays: [], text: "" }
    void socket.subscribe("orchestration.subscribeThread", { threadId, afterSequence: 0 }, ({ event }) => {
      seen.sequences.push(event.sequence)
      if (event.type === "thread.message-sent" && event.payload.streaming) {
        seen.delays.push(Date.now() - Date.parse(event.occurredAt))
        seen.text += event.payload.text
      }
      if (event.type === "thread.session-set" && event.payload.session.status === "ready") resolve(seen)
    })
    const now = new Date().toISOString()
    void socket.call("orchestration.dispatchCommand", {
      type: "thread.turn.start",
      commandId: randomUUID(),
      threadId,
      message: { messageId: randomUUID(), role: "user", text: "请详细分析", attachments: [] },
      runtimeMode: "full-access",
      interactionMode: "default",
      createdAt: now
    })
  })

const measure = async () => {
  const computer = fork(import.meta.filename, ["serve"])
  const next = () => new Promise<any>((resolve) => computer.once("message", resolve))
  const ask = (question: string) => {
    const answer = next()
    computer.send(question)
    return answer
  }
  const giveUp = setTimeout(() => {
    console.error(`load: not done after ${GIVE_UP_MS / 1000} s`)
    computer.kill()
    process.exit(1)
  }, GIVE_UP_MS)
  try {
    await next()
    const phones: Array<Phone> = []
    for (let index = 0; index < PHONES; index++) phones.push(await Phone.pair(await ask("pairing link")))
    const sockets = await Promise.all(phones.map((phone) => phone.connect()))
    const [phone] = phones
    const [socket] = sockets
    if (phone === undefined || socket === undefined) throw new Error("no phone is paired")
    const { projects, threads } = await (await phone.fetch("/api/orchestration/shell")).json()
    const created: Array<string> = []
    for (let index = threads.length; index < THREADS; index++) {
      const threadId = randomUUID()
      const now = new Date().toISOString()
      await socket.call("orchestration.dispatchCommand", {
        type: "thread.create",
        commandId: randomUUID(),
        threadId,
        ...createThread(projects[0].id, `对话 ${index}`, now)
      })
      created.push(threadId)
    }

    let listItems = 0
    for (const each of sockets) {
      void each.subscribe("orchestration.subscribeShell", {}, () => listItems++)
    }
    const started = performance.now()
    const followed = await Promise.all(sockets.map((each, index) => follow(each, created[index] ?? "")))
    const seconds = (performance.now() - started) / 1000

    const delays = followed.flatMap((seen) => seen.delays).toSorted((a, b) => a - b)
    const delay = delays[Math.floor(delays.length * 0.95)] ?? Number.POSITIVE_INFINITY
    const memory = (await ask("memory")) / 1024 / 1024
    const complete = await Promise.all(
      followed.map(async ({ sequences, text }, index) => {
        const answer = await (
          await phones[index]?.fetch(`/api/orchestration/threads/${created[index]}`)
        )?.json()
        const whole = answer.thread.messages
          .filter(({ role }: { role: string }) => role === "assistant")
          .map((message: { text: string }) => message.text)
          .join("")
        return whole === text && new Set(sequences).size === sequences.length
      })
    )
    const events = followed.reduce((sum, { sequences }) => sum + sequences.length, 0)
    console.log(
      `${events} events and ${listItems} changes of the list in ${seconds.toFixed(1)} s; ` +
        `${complete.filter(Boolean).length} of ${PHONES} phones saw everything once`
    )
    if (complete.includes(false)) process.exitCode = 1
    const what = `${PHONES} phones on a computer with ${THREADS} conversations`
    holdLimit({ what: `${what}: 95 of 100 pieces`, measured: delay, most: MOST_DELAY_MS, unit: "ms" })
    holdLimit({ what: `${what}: its memory`, measured: memory, most: MOST_MEMORY_MB, unit: "MB" })
    for (const each of sockets) each.close()
  } finally {
    clearTimeout(giveUp)
    if (computer.connected) computer.disconnect()
  }
}

await (process.argv[2] === "serve" ? serve() : measure())
