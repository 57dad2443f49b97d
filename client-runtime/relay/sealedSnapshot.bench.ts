import { encodedShellSnapshot } from "@quarnix/contracts/orchestration/shellSnapshot.testing"
import { relayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import * as Effect from "effect/Effect"
import * as RpcSerialization from "effect/rpc/RpcSerialization"
import { holdLimit } from "../../scripts/limits.ts"
import { randomBytes, relayByHand } from "./relay.testing.ts"
import { RelayTransport } from "./relayTransport.ts"

// The list of a thousand conversations arrives over the relay: from the socket's message to what is parsed of it,
// beside the device's own cipher and `JSON.parse` with the same bytes. Meanwhile the screen must be drawn.

const ROUNDS = 100
const MAX_RATIO = 1.5
const LONGEST_FRAME_MS = 50

const snapshot = JSON.stringify({
  _tag: "Chunk",
  requestId: "1",
  values: [{ kind: "snapshot", snapshot: encodedShellSnapshot(1_000) }]
})

console.info = () => {}
const relay = relayByHand()
const parser = RpcSerialization.json.makeUnsafe()
let onParsed = () => {}
const transport = new RelayTransport({
  device: relay.device,
  relayUrl: "wss://relay.test",
  bearerToken: "t",
  deviceId: "did",
  desktopPublicKey: relay.desktop.publicKey,
  keyPair: relayKeyPair(randomBytes(32)),
  onMessage: (text) => {
    parser.decode(text)
    onParsed()
  }
})
transport.connect()
const computer = await Effect.runPromise(relay.openSession)

let frame = new ArrayBuffer(0)
relay.phone.send = (sent) => Effect.sync(() => void (frame = new Uint8Array(sent as Uint8Array).buffer))

const { subtle } = crypto
const key = await subtle.importKey("raw", randomBytes(32), "AES-GCM", false, ["encrypt", "decrypt"])
const algorithm = { name: "AES-GCM", iv: randomBytes(12) }
const sealed = await subtle.encrypt(algorithm, key, new TextEncoder().encode(snapshot))

/** The longest time in which nothing could be drawn, until the work is done. */
const longestFrame = async (work: Promise<void>) => {
  let longest = 0
  let last = performance.now()
  const draw = () => {
    longest = Math.max(longest, performance.now() - last)
    last = performance.now()
  }
  const drawing = setInterval(draw)
  await work
  clearInterval(drawing)
  draw()
  return longest
}

const times = { floor: [] as Array<number>, relay: [] as Array<number>, frames: [] as Array<number> }
const receive = async () => {
  const parsed = new Promise<void>((resolve) => (onParsed = resolve))
  relay.emit("message", { data: frame })
  return parsed
}
for (let round = 0; round < ROUNDS; round++) {
  const floorFrom = performance.now()
  await subtle.decrypt(algorithm, key, sealed)
  JSON.parse(snapshot)
  times.floor.push(performance.now() - floorFrom)

  await Effect.runPromise(computer.send(snapshot))
  const relayFrom = performance.now()
  await receive()
  times.relay.push(performance.now() - relayFrom)

  await Effect.runPromise(computer.send(snapshot))
  times.frames.push(await longestFrame(receive()))
}

// The fastest round is the one that nothing else on the machine disturbed.
const floor = Math.min(...times.floor)
const megabytes = (frame.byteLength / 1_000_000).toFixed(1)
holdLimit({
  what: `a snapshot of ${megabytes} MB over the relay`,
  measured: Math.min(...times.relay) / floor,
  most: MAX_RATIO,
  unit: "×",
  floor: `the device's cipher and JSON.parse, ${floor.toFixed(1)} ms`
})
holdLimit({
  what: "the longest frame meanwhile",
  measured: Math.min(...times.frames),
  most: LONGEST_FRAME_MS,
  unit: "ms"
})
process.exit()
