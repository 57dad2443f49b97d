import { describe, it } from "@effect/vitest"
import { relayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import { afterEach, beforeEach, expect, vi } from "vitest"
import { randomBytes, relayByHand } from "./relay.testing.ts"
import { normalizeRelayUrl, RelayTransport } from "./relayTransport.ts"

beforeEach(() => {
  for (const method of ["info", "warn"] as const) vi.spyOn(console, method).mockReturnValue()
})
afterEach(() => vi.useRealTimers())

const settle = Effect.promise(settled)

/** The device seals and opens in its own time. */
const until = (isSo: () => boolean) =>
  Effect.promise(async () => {
    while (!isSo()) await new Promise((resolve) => setImmediate(resolve))
  })

const said = (message: object) => ({ data: JSON.stringify(message) })

const connect = () => {
  const relay = relayByHand()
  const heard: Array<string> = []
  const transport = new RelayTransport({
    device: relay.device,
    relayUrl: "wss://relay.test/v1/relay",
    bearerToken: "t",
    deviceId: "did",
    desktopPublicKey: relay.desktop.publicKey,
    keyPair: relayKeyPair(randomBytes(32)),
    onOpen: () => heard.push("open"),
    onMessage: (text, isAfterGap) => heard.push((isAfterGap ? "gap, " : "") + text.slice(0, 5)),
    onRelayDisconnect: (reason) => heard.push(`notice ${reason}`),
    onClose: ({ code, reason }) => heard.push(`close ${code} ${reason}`)
  })
  transport.connect()
  return { relay, transport, heard }
}

it.each([
  ["https://relay.test", "wss://relay.test/mobile"],
  ["wss://relay.test/v1/relay/", "wss://relay.test/v1/relay/mobile"],
  ["ws://relay.test/v1/relay/mobile?a=b", "ws://relay.test/v1/relay/mobile?a=b"],
  ["wss://relay.test/other/", "wss://relay.test/other/"]
])("phones find the relay %s at %s", (address, url) => {
  expect(normalizeRelayUrl(address)).toBe(url)
})

it.effect("what both say arrives in order and whole, also before an end, however long the device takes", () =>
  Effect.gen(function* () {
    const { heard, relay, transport } = connect()
    const { cipher } = relay.device
    /** The longer a text, the later it is sealed or opened. */
    const slow = async (length: number) => {
      await new Promise((resolve) => setTimeout(resolve, length / 50))
    }
    Object.assign(relay.device, {
      cipher: async (key: Uint8Array) => {
        const { open, seal } = await cipher(key)
        return {
          seal: async (nonce: Uint8Array, plain: Uint8Array) => (
            await slow(plain.length),
            seal(nonce, plain)
          ),
          open: async (frame: Uint8Array) => (await slow(frame.length), open(frame))
        }
      }
    })
    const computer = yield* relay.openSession
    yield* until(() => heard.includes("open"))

    transport.send("first".padEnd(1000))
    transport.send("second")
    expect((yield* computer.take).trim()).toBe("first")
    expect(yield* computer.take).toBe("second")

    yield* computer.send("third".padEnd(1000))
    yield* computer.send("forth")
    relay.emit("close", { code: 4001, reason: "peer_disconnected" })
    yield* until(() => heard.length === 4)
    expect(heard).toEqual(["open", "third", "forth", "close 4001 peer_disconnected"])
  })
)

it.effect("what was said before the phone closes still goes out, and nothing is heard after", () =>
  Effect.gen(function* () {
    const { heard, relay, transport } = connect()
    const computer = yield* relay.openSession
    yield* until(() => heard.includes("open"))
    transport.send("bye")
    transport.close(4110, "Pairing finished.")
    expect(relay.closes).toEqual([])
    expect(yield* computer.take).toBe("bye")
    yield* until(() => relay.closes.length > 0)
    expect(relay.closes).toEqual(["4110 Pairing finished."])
    yield* computer.send("late")
    relay.emit("close", { code: 4110, reason: "Pairing finished." })
    yield* settle
    expect(heard).toEqual(["open"])
    expect(() => transport.send("more")).toThrow("Relay session is not ready.")
  })
)

it.effect("a message that is left out on the way is noticed with the next, which still arrives", () =>
  Effect.gen(function* () {
    const { heard, relay } = connect()
    const computer = yield* relay.openSession
    yield* until(() => heard.includes("open"))
    yield* computer.send("one")
    const { send } = relay.phone
    relay.phone.send = () => Effect.void
    yield* computer.send("two")
    relay.phone.send = send
    for (const text of ["three", "four"]) yield* computer.send(text)
    yield* until(() => heard.length === 4)
    expect(heard).toEqual(["open", "one", "gap, three", "four"])
  })
)

describe("refuses", () => {
  it.effect.each([
    ["bytes before a session", { data: new ArrayBuffer(40) }, 4101],
    ["no message at all", { data: "hello" }, 4105],
    ["a list", said([]), 4105],
    [
      "an offer without random bytes",
      said({ type: "session_offer", sessionId: "s", desktopRandom: "AAAA" }),
      4106
    ],
    ["a session that nobody offered", said({ type: "session_ready", sessionId: "s" }), 4107],
    ["anything else", said({ type: "pong" }), 4108],
    ["to stay when the relay drops it", said({ type: "relay_disconnect", reason: "x" }), 4109]
  ] as const)("%s", ([, message, code]) =>
    Effect.gen(function* () {
      const { relay } = connect()
      relay.emit("open")
      relay.emit("message", message)
      yield* until(() => relay.closes.length > 0)
      expect(relay.closes[0]).toMatch(String(code))
    })
  )

  it.effect.each([
    ["words in the clear", () => "hello", 4102],
    ["a frame that is too short", () => new ArrayBuffer(27), 4103],
    ["a frame that comes again", (frame: ArrayBuffer) => frame, 4104],
    [
      "a frame that was changed",
      (frame: ArrayBuffer) => {
        const changed = new Uint8Array(frame.slice())
        changed[11]! += 1
        return changed.buffer
      },
      4104
    ]
  ] as const)("once a session is open, %s, and whatever follows", ([, wrong, code]) =>
    Effect.gen(function* () {
      const { heard, relay } = connect()
      const computer = yield* relay.openSession
      yield* until(() => heard.includes("open"))
      let frame = new ArrayBuffer(0)
      const { send } = relay.phone
      relay.phone.send = (sent) => {
        if (typeof sent !== "string") frame = sent.slice().buffer
        return send(sent)
      }
      yield* computer.send("one")
      relay.emit("message", { data: wrong(frame) })
      yield* computer.send("two")
      yield* until(() => relay.closes.length > 0)
      yield* settle
      expect(heard).toEqual(["open", "one"])
      expect(relay.closes).toHaveLength(1)
      expect(relay.closes[0]).toMatch(String(code))
    })
  )
})

it("ends by itself, once, when the relay answers no heartbeat", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "setInterval", "clearTimeout", "clearInterval"] })
  const { heard, relay } = connect()
  await Effect.runPromise(relay.openSession)
  await Effect.runPromise(until(() => heard.includes("open")))
  vi.advanceTimersByTime(25_000)
  relay.emit("message", said({ type: "pong" }))
  await settled()
  vi.advanceTimersByTime(25_000 + 11_999)
  expect(relay.closes).toEqual([])
  vi.advanceTimersByTime(1)
  relay.emit("close", { code: 1006 })
  await settled()
  expect(relay.closes).toEqual(["4110 heartbeat_timeout"])
  expect(heard).toEqual(["open", "close 4110 heartbeat_timeout"])
})
