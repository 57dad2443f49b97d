import { relayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import { webCipher } from "@quarnix/shared/crypto/webCipher"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import type { WebSocketEvent, WebSocketLike } from "effect/socket/Socket"
import { openSealedSession } from "../../sandbox/computers/relay/sealedSession.ts"
import type { Frame } from "../../sandbox/relay/phoneLink.ts"
import type { RelayDevice } from "./relayTransport.ts"

type EventType = "open" | "message" | "error" | "close"

export const randomBytes = (count: number) => crypto.getRandomValues(new Uint8Array(count))

/** A relay that the test plays, and a computer behind it that does what computers do. */
export const relayByHand = () => {
  const desktop = relayKeyPair(randomBytes(32))
  const opened: Array<string> = []
  const closes: Array<string> = []
  const frames = Effect.runSync(Queue.unbounded<Frame>())
  let listeners: Array<readonly [EventType, (event: WebSocketEvent) => void]> = []
  const socket = { readyState: 0 }
  const emit = (type: EventType, event: WebSocketEvent = {}) => {
    if (type === "open") socket.readyState = 1
    if (type === "close") socket.readyState = 3
    for (const [asked, listener] of listeners) if (asked === type) listener(event)
  }
  const device: RelayDevice = {
    cipher: webCipher,
    randomBytes,
    openWebSocket: (url, { headers }) => {
      opened.push(`${url} ${headers.Authorization}`)
      listeners = []
      return Object.assign(socket, {
        readyState: 0,
        addEventListener: (type, listener) => void listeners.push([type, listener]),
        removeEventListener: () => {},
        send: (frame) => void Queue.offerUnsafe(frames, frame),
        close: (code = 1000, reason = "") => void closes.push(`${code} ${reason}`.trim())
      } satisfies Partial<WebSocketLike>) as unknown as WebSocketLike
    }
  }
  const phone = {
    take: Queue.take(frames),
    send: (frame: Frame) =>
      Effect.sync(() => emit("message", { data: typeof frame === "string" ? frame : frame.slice().buffer })),
    end: () => Effect.void
  }
  return {
    device,
    desktop,
    /** The addresses of all sockets that the phone has opened, each with its authorization header. */
    opened,
    /** The code and reason with which the phone closed each socket. */
    closes,
    emit,
    phone,
    /** Opens the socket, and a session between the computer and the phone. */
    openSession: Effect.gen(function* () {
      emit("open")
      yield* phone.take
      return yield* openSealedSession(phone, "did", desktop)
    })
  }
}
