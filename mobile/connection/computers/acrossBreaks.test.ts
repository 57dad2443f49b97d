import { EnvironmentRpcUnavailableError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { afterEach, beforeEach, expect, it, vi } from "vitest"

const phase = Atom.keepAlive(Atom.make("connected"))
const presentation = Atom.make((get) =>
  get(phase) === "removed" ? null : { connection: { phase: get(phase) } }
)
vi.doMock("./environments", () => ({ environmentPresentations: { presentationAtom: () => presentation } }))
const { acrossBreaks, readPiece } = await import("./acrossBreaks")

const office = EnvironmentId.make("office")
const lost = new EnvironmentRpcUnavailableError({ environmentId: office, message: "lost" })

beforeEach(() => {
  vi.useFakeTimers()
  appAtomRegistry.set(phase, "connected")
})
afterEach(() => vi.useRealTimers())

const begin = (work: () => Promise<string>) => {
  const stop = new AbortController()
  const answer = acrossBreaks(office, stop.signal, work).catch((error: Error) => error.message)
  return { answer, stop }
}

it("waits as long as the computer is away, and goes on by itself", async () => {
  const work = vi.fn(async () => "there")
  work.mockImplementationOnce(async () => {
    appAtomRegistry.set(phase, "reconnecting")
    throw lost
  })
  const { answer } = begin(work)
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(work).toHaveBeenCalledTimes(1)
  appAtomRegistry.set(phase, "connected")
  expect(await answer).toBe("there")
})

it.each([
  ["what breaks the connection each time", lost, 5],
  ["what the computer refuses", new Error("too large"), 1]
])("does not try for ever %s", async (_, error, tries) => {
  const work = vi.fn(() => Promise.reject(error))
  const { answer } = begin(work)
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect([await answer, work.mock.calls.length]).toEqual([error.message, tries])
})

it("is not begun once nobody waits for it any more", async () => {
  appAtomRegistry.set(phase, "offline")
  const work = vi.fn(async () => "there")
  const { answer, stop } = begin(work)
  stop.abort()
  await answer
  appAtomRegistry.set(phase, "connected")
  await vi.advanceTimersByTimeAsync(60_000)
  expect(work).not.toHaveBeenCalled()
})

it("a download ends when its computer is removed, which waits for that", async () => {
  let hasEnded = false
  const ask = () => {
    appAtomRegistry.set(phase, "removed")
    return Promise.reject(lost)
  }
  readPiece(office, 1, ask).catch(() => (hasEnded = true))
  await vi.advanceTimersByTimeAsync(2000)
  expect(hasEnded).toBe(true)
})
