import { RELAY_ENDED } from "@quarnix/contracts/relay/relaySocket"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import type { RelayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import type { WebSocketEvent, WebSocketLike } from "effect/socket/Socket"
import type { NumberedMessage } from "../rpc/gaps.ts"
import {
  clearRelayCloseReason,
  markRelayReplaced,
  registerRelayAdapter,
  setRelayCloseReason,
  UNEXPLAINED
} from "./closeReasons.ts"
import type { RelayPairingMetadata } from "./relayPairing.ts"
import type { RelayCloseEvent, RelayDevice, RelayTransport } from "./relayTransport.ts"

/** What a connection over the relay needs from the phone and from the account that is signed in on it. */
export interface RelayHost {
  readonly device: RelayDevice
  readonly loadKeyPair: () => Promise<RelayKeyPair>
  /** Only the product's own relay is given the account's token. */
  readonly isProductRelay: (relayUrl: string) => boolean
  /** Null while nobody is signed in. */
  readonly getDeviceToken: () => string | null
  /** Signs out, if that token is still the one in use. The message is for the user. */
  readonly onTokenRefused: (message: string, token: string) => void
  /** Asks the account service whether the token is still good. */
  readonly checkToken: (token: string) => void
}

/**
 * Long, because the session above this socket pings the computer itself and notices sooner that it is gone. Only the session
 * knows that a large recording is being sent, behind which all pings wait.
 */
const ANSWER_TIMEOUT_MS = 300_000

const SIGNED_OUT = new Map([
  ["token_expired", "登录已过期，请重新登录。"],
  ["token_invalid", "登录已过期，请重新登录。"],
  ["user_blocked", "账号已停用。"]
])

/** The sentence for the user, if the relay ended the connection because of the account. */
export const signOutMessage = (reason: string | undefined): string | undefined => SIGNED_OUT.get(reason ?? "")

type EventType = "open" | "message" | "error" | "close"
type Listener = (event: WebSocketEvent) => void

const CONNECTING = 0
const OPEN = 1
const CLOSED = 3

/**
 * A socket to a computer by way of the relay, to be used like a direct one. The code that speaks to the relay is loaded
 * with the first of them.
 */
export const makeRelayWebSocket = (pairing: RelayPairingMetadata, host: RelayHost): WebSocketLike => {
  const { did, environmentId, publicKey, relayUrl } = pairing
  const generation = registerRelayAdapter(environmentId)
  const listeners: Array<{ readonly type: EventType; readonly listener: Listener; readonly once: boolean }> =
    []
  let readyState = CONNECTING
  let transport: RelayTransport | undefined
  let token: string | null = null
  let hasNotice = false

  const remove = (isMeant: (entry: (typeof listeners)[number]) => boolean) => {
    for (let index = listeners.length - 1; index >= 0; index--) {
      if (isMeant(listeners[index]!)) listeners.splice(index, 1)
    }
  }
  const dispatch = (type: EventType, event: WebSocketEvent) => {
    for (const entry of listeners.filter((each) => each.type === type)) {
      if (entry.once) remove((each) => each === entry)
      entry.listener(event)
    }
  }
  const end = (event: RelayCloseEvent) => {
    readyState = CLOSED
    dispatch("close", event as WebSocketEvent)
  }

  const learnWhy = (event: RelayCloseEvent) => {
    setRelayCloseReason(environmentId, generation, event)
    const message = signOutMessage(event.reason)
    if (message !== undefined && token !== null) host.onTokenRefused(message, token)
    if (event.code === RELAY_ENDED && event.reason === "mobile_replaced") {
      markRelayReplaced(environmentId, generation)
    }
  }
  const onRelayDisconnect = (reason: string) => {
    if (readyState === CLOSED) return
    hasNotice = true
    learnWhy({ code: RELAY_ENDED, reason })
  }
  const onOpen = () => {
    if (readyState === CLOSED || hasNotice) return
    clearRelayCloseReason(environmentId, generation)
    readyState = OPEN
    dispatch("open", {})
  }
  const onClose = ({ code = UNEXPLAINED.code, reason }: RelayCloseEvent) => {
    if (readyState === CLOSED) return
    if (!hasNotice) learnWhy({ code, reason })
    // A browser does not say why a socket was refused before it opened. It may have been the token.
    if (readyState === CONNECTING && code === UNEXPLAINED.code && token !== null) host.checkToken(token)
    end({ code, reason: reason || UNEXPLAINED.reason })
  }

  const connect = async () => {
    const [{ RelayTransport }, keyPair] = await Promise.all([
      import("./relayTransport.ts"),
      host.loadKeyPair()
    ])
    if (readyState === CLOSED) return
    // A pairing from earlier may name a relay that is not trusted any more.
    if (!host.isProductRelay(relayUrl)) throw new Error("The computer was paired over another relay.")
    token = host.getDeviceToken()
    if (token === null) throw new Error("未登录，请先登录梧岚。")
    transport = new RelayTransport({
      device: host.device,
      relayUrl,
      bearerToken: token,
      deviceId: did,
      desktopPublicKey: base64UrlToBytes(publicKey, 32),
      keyPair,
      answerTimeoutMs: ANSWER_TIMEOUT_MS,
      onOpen,
      onClose,
      onRelayDisconnect,
      onMessage: (data, isAfterGap) => {
        const message: NumberedMessage = { data, isAfterGap }
        if (readyState === OPEN) dispatch("message", message)
      }
    })
    transport.connect()
  }
  // The first event comes later, so the caller has time to add its listeners.
  connect().catch((error: unknown) => {
    if (readyState === CLOSED) return
    console.error("[relay] failed", safeErrorLogAttributes(error))
    dispatch("error", {})
    end({ code: UNEXPLAINED.code, reason: error instanceof Error ? error.message : String(error) })
  })

  return {
    get readyState() {
      return readyState
    },
    addEventListener: (type, listener, options) =>
      void listeners.push({ type, listener, once: options?.once === true }),
    removeEventListener: (type, listener) =>
      remove((entry) => entry.type === type && entry.listener === listener),
    send: (data) => {
      if (readyState === CLOSED) throw new Error("Relay socket is closed.")
      if (transport === undefined) throw new Error("Relay transport is not ready.")
      transport.send(typeof data === "string" ? data : new TextDecoder().decode(data))
    },
    close: (code = 1000, reason = "") => {
      if (readyState === CLOSED) return
      transport?.close()
      end({ code, reason })
    }
  }
}
