import * as Effect from "effect/Effect"
import { randomUUID } from "node:crypto"
import { afterAll, afterEach, beforeAll, expect, it, vi } from "vitest"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import { press } from "../console/consoleServer.ts"
import { type Phone, PhoneSocket } from "./phone.testing.ts"
import { pairPhone, startTestSandbox, type TestSandbox } from "./sandbox.testing.ts"

/** The machine may be busy with other tests. */
const eventually = <A>(check: () => A | Promise<A>) => vi.waitFor(check, 60_000)

let sandbox: TestSandbox
let office: ConsoleComputer
let phone: Phone
let socket: PhoneSocket

const pair = async () => {
  phone = await pairPhone(office)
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

const DISPATCH = "orchestration.dispatchCommand"

it.each([
  ["drop-before", "之前"],
  ["drop-after", "之后"]
] as const)(
  "drops the socket at one kind of command, and a retry takes effect once: %s",
  async (as, title) => {
    const command = await rename(title)
    office.faults.set({ calls: [{ call: `${DISPATCH} thread.meta.update`, as, times: 1 }] })
    await socket.call(DISPATCH, { type: "thread.pin", commandId: randomUUID(), threadId: command.threadId })
    void socket.call(DISPATCH, command)
    await socket.closed
    expect((await threads())[0].title === title).toBe(as === "drop-after")

    socket = await phone.connect()
    const { sequence } = await socket.call<any>(DISPATCH, command)
    expect(await socket.call(DISPATCH, command)).toEqual({ sequence })
    expect((await threads())[0].title).toBe(title)
  }
)

it.each([
  [DISPATCH, "OrchestrationDispatchCommandError", { bootstrapThreadDisposition: "deleted" }],
  ["veskora.attachments.discard", "VeskoraAttachmentError", { reason: "busy" }],
  // Its own errors have no place for a text.
  ["server.getSettings", "EnvironmentAuthorizationError", {}]
])("refuses %s with the text that was set, twice", async (call, _tag, details) => {
  const message = "电脑正在更新"
  office.faults.set({ calls: [{ call, as: "refuse", message, details, times: 2 }] })
  const payload = call === DISPATCH ? await rename("更新之后") : { uploadId: "given up" }
  const refused = [{ error: { _tag, message, ...details } }]
  await expect(socket.call(call, payload)).rejects.toMatchObject(refused)
  await expect(socket.call(call, payload)).rejects.toMatchObject(refused)
  await socket.call(call, payload)
})

it("breaks a subscription off after the first thing it says", async () => {
  office.faults.set({ calls: [{ call: "orchestration.subscribeShell", as: "drop-after", delayMs: 20 }] })
  const items: Array<{ kind: string }> = []
  void socket.subscribe("orchestration.subscribeShell", {}, (item) => items.push(item))
  await socket.closed
  expect(items).toMatchObject([{ kind: "snapshot" }])
  socket = await phone.connect()
})

it("refuses tickets, claims to be another computer, and leaves capabilities out", async () => {
  const url = await phone.socketUrl()
  office.faults.set({
    calls: [
      { call: "/api/auth/websocket-ticket", as: "refuse" },
      { call: "/ws", as: "refuse" }
    ],
    on: ["another-computer"],
    capabilitiesOff: ["threadSnooze"]
  })
  expect((await phone.fetch("/api/auth/websocket-ticket", { method: "POST" })).status).toBe(500)
  await expect(PhoneSocket.open(url)).rejects.toThrow("refused")
  const descriptor = await (await phone.fetch("/.well-known/orvel/environment")).json()
  expect(descriptor.environmentId).toBe(sandbox.home.environmentId)
  expect(descriptor.capabilities).not.toHaveProperty("threadSnooze")
  expect(descriptor.capabilities.threadPinning).toBe(true)
})

it("accepts a socket and stays silent", async () => {
  office.faults.set({ on: ["silent-sockets"] })
  const silent = await phone.connect([])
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
  await Effect.runPromise(press(office, "undecodable-record"))
  await eventually(() => expect(items.map(({ kind }) => kind)).toEqual(["snapshot", "nonsense"]))
})

it("sends open conversations an event that only newer clients know, and lists nothing", async () => {
  const kinds: Array<string> = []
  const [{ id: threadId }] = await threads()
  const note = ({ event, kind }: { readonly event?: { readonly type: string }; readonly kind: string }) =>
    kinds.push(event?.type ?? kind)
  void socket.subscribe("orchestration.subscribeThread", { threadId }, note)
  void socket.subscribe("orchestration.subscribeShell", {}, note)
  await eventually(() => expect(kinds).toHaveLength(2))
  await Effect.runPromise(press(office, "unknown-event"))
  await eventually(() => expect(kinds).toEqual(["snapshot", "snapshot", "thread.of-a-newer-computer"]))
})

it("tells of a change only after its receipt, by a clock that is minutes off, and wakes nobody at another hour", async () => {
  const told: Array<Record<string, unknown>> = []
  const [{ id: threadId }] = await threads()
  void socket.subscribe("orchestration.subscribeShell", {}, ({ thread }) => told.push(thread))
  await eventually(() => expect(told).toHaveLength(1))
  office.faults.set({ on: ["slow-clock", "late-events"] })
  const snoozedUntil = new Date(Date.now() + 3_600_000).toISOString()
  const now = Date.now()
  await socket.call(DISPATCH, { type: "thread.snooze", commandId: randomUUID(), threadId, snoozedUntil })
  expect(told).toHaveLength(1)
  await eventually(() => expect(told).toHaveLength(2))
  expect(told[1]).toMatchObject({ id: threadId, snoozedUntil })
  expect(Date.parse(String(told[1]?.["snoozedAt"]))).toBeLessThan(now - 9 * 60_000)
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
  office.faults.set({ calls: [{ as: "unauthorized", times: 1 }] })
  expect(await (await phone.fetch("/api/orchestration/shell")).json()).toMatchObject({
    _tag: "EnvironmentAuthInvalidError",
    reason: "invalid_credential"
  })
  expect((await phone.fetch("/api/orchestration/shell")).status).toBe(200)
  await Effect.runPromise(press(office, "expire-tokens"))
  expect((await phone.fetch("/api/orchestration/shell")).status).toBe(401)
})
