import * as Effect from "effect/Effect"
import { randomUUID } from "node:crypto"
import { afterAll, afterEach, beforeAll, expect, it, vi } from "vitest"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import { Phone, PhoneSocket } from "./phone.testing.ts"
import { startTestSandbox, type TestSandbox } from "./sandbox.testing.ts"

/** The machine may be busy with other tests. */
const eventually = <A>(check: () => A | Promise<A>) => vi.waitFor(check, 10_000)

let sandbox: TestSandbox
let office: ConsoleComputer
let phone: Phone
let socket: PhoneSocket

const pair = async () => {
  await Effect.runPromise(office.renewPairingLink)
  phone = await Phone.pair((await Effect.runPromise(office.state)).pairingLink)
  socket = await phone.connect()
}

beforeAll(async () => {
  sandbox = await startTestSandbox()
  office = sandbox.office
  await pair()
})
afterAll(() => sandbox.stop())
afterEach(() => office.faults.reset())

const threads = async () => (await (await phone.fetch("/api/orchestration/shell")).json()).threads

const rename = async (title: string) => {
  const [{ id: threadId }] = await threads()
  return { type: "thread.meta.update", commandId: randomUUID(), threadId, title }
}

it.each([
  ["drop-before", "之前"],
  ["drop-after", "之后"]
] as const)(
  "drops the socket at the next command, and a retry takes effect once: %s",
  async (type, title) => {
    const command = await rename(title)
    office.faults.set({ nextCommand: { type } })
    void socket.call("orchestration.dispatchCommand", command)
    await socket.closed
    expect((await threads())[0].title === title).toBe(type === "drop-after")

    socket = await phone.connect()
    const { sequence } = await socket.call<any>("orchestration.dispatchCommand", command)
    expect(await socket.call("orchestration.dispatchCommand", command)).toEqual({ sequence })
    expect((await threads())[0].title).toBe(title)
  }
)

it("refuses the next command only, with the text that was set", async () => {
  office.faults.set({ nextCommand: { type: "refuse", message: "电脑正在更新" } })
  const command = await rename("更新之后")
  await expect(socket.call("orchestration.dispatchCommand", command)).rejects.toMatchObject([
    { error: { _tag: "OrchestrationDispatchCommandError", message: "电脑正在更新" } }
  ])
  await socket.call("orchestration.dispatchCommand", command)
})

it("refuses tickets, claims to be another computer, and leaves capabilities out", async () => {
  const url = await phone.socketUrl()
  office.faults.set({
    refuseTickets: true,
    reportedEnvironmentId: "other",
    capabilitiesOff: ["threadSnooze"]
  })
  expect((await phone.fetch("/api/auth/websocket-ticket", { method: "POST" })).status).toBe(500)
  await expect(PhoneSocket.open(url)).rejects.toThrow("refused")
  const descriptor = await (await phone.fetch("/.well-known/orvel/environment")).json()
  expect(descriptor.environmentId).toBe("other")
  expect(descriptor.capabilities).not.toHaveProperty("threadSnooze")
  expect(descriptor.capabilities.threadPinning).toBe(true)
})

it("accepts a socket and stays silent", async () => {
  office.faults.set({ silentSockets: true })
  const silent = await phone.connect()
  const answer = vi.fn()
  void silent.call("server.probe").then(answer)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(answer).not.toHaveBeenCalled()
  silent.close()
})

it("sends subscribers a record that they cannot read", async () => {
  const items: Array<{ kind: string }> = []
  void socket.subscribe("orchestration.subscribeShell", {}, (item) => items.push(item))
  await eventually(() => expect(items).toHaveLength(1))
  await Effect.runPromise(office.sendUndecodableRecord)
  await eventually(() => expect(items.map(({ kind }) => kind)).toEqual(["snapshot", "nonsense"]))
})

it("answers nothing while it sleeps, and knows its phones when it wakes", async () => {
  await Effect.runPromise(office.setAwake(false))
  await socket.closed
  await expect(phone.fetch("/api/auth/session", { signal: AbortSignal.timeout(100) })).rejects.toThrow()
  await Effect.runPromise(office.setAwake(true))
  socket = await phone.connect()
  expect(await socket.call("server.probe")).toEqual({})
})

it("refuses the tokens that it gave out, in words that a client understands", async () => {
  office.faults.set({ answer: { as: "unauthorized", times: 1 } })
  expect(await (await phone.fetch("/api/orchestration/shell")).json()).toMatchObject({
    _tag: "EnvironmentAuthInvalidError",
    reason: "invalid_credential"
  })
  expect((await phone.fetch("/api/orchestration/shell")).status).toBe(200)
  await Effect.runPromise(office.expireTokens)
  expect((await phone.fetch("/api/orchestration/shell")).status).toBe(401)
})
