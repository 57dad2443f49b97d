import { RELAY_PATH, type RelaySocketMessage } from "@quarnix/contracts/relay/relaySocket"
import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { type Cipher, type CipherKey, KEY_BYTES } from "@quarnix/shared/crypto/cipher"
import {
  decryptRelayFrame,
  encryptRelayFrame,
  SMALLEST_FRAME_BYTES
} from "@quarnix/shared/crypto/relayFrames"
import {
  deriveRelaySessionKeys,
  type RelayKeyPair,
  type RelaySessionTerms
} from "@quarnix/shared/crypto/relayKeys"
import { isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"
import { makeTurns } from "@quarnix/shared/turns"
import { withoutUrlSecrets } from "@quarnix/shared/withoutUrlSecrets"
import type { WebSocketEvent, WebSocketLike } from "effect/socket/Socket"

const HANDSHAKE_TIMEOUT_MS = 10_000
const HEARTBEAT_INTERVAL_MS = 25_000
/** How long to wait for an answer, from the first heartbeat that has none. */
const HEARTBEAT_TIMEOUT_MS = 12_000

/** The codes with which the phone closes the socket after a message that it does not accept. */
const REFUSALS = {
  4101: "Relay session handshake expected text.",
  4102: "Relay received an unencrypted text frame.",
  4103: "Invalid relay frame.",
  4104: "Relay frame authentication failed.",
  4105: "Invalid relay session handshake.",
  4106: "Invalid relay session offer.",
  4107: "Relay session id mismatch.",
  4108: "Unexpected relay session handshake message.",
  4109: "Relay disconnect notice received."
} as const

/** How the relay's socket ended. */
export interface RelayCloseEvent {
  readonly code?: number | undefined
  readonly reason?: string | undefined
}

/** What the device does for a connection over the relay. */
export interface RelayDevice {
  /** Opens a socket that names its account: in a header, or in another way where headers cannot be sent. */
  readonly openWebSocket: (
    url: string,
    options: { readonly headers: { readonly Authorization: string } }
  ) => WebSocketLike
  readonly cipher: Cipher
  readonly randomBytes: (count: number) => Uint8Array
}

interface RelayTransportOptions {
  readonly device: RelayDevice
  readonly relayUrl: string
  /** The account's token. */
  readonly bearerToken: string
  /** The computer's id on the relay. */
  readonly deviceId: string
  readonly desktopPublicKey: Uint8Array
  readonly keyPair: RelayKeyPair
  /** How long the relay may take to answer a heartbeat. */
  readonly answerTimeoutMs?: number
  readonly onOpen?: () => void
  /** `isAfterGap`: the numbers of the frames have a gap before this message, so earlier messages may be missing. */
  readonly onMessage: (text: string, isAfterGap: boolean) => void
  /** The relay says why it is about to drop the phone. */
  readonly onRelayDisconnect?: (reason: string) => void
  /** Called once, after the last message, but not after `close`. */
  readonly onClose?: (event: RelayCloseEvent) => void
}

/** What phone and computer know of their session. */
interface RelaySessionMaterial extends RelaySessionTerms {
  /** The phone's public key in base64url, as it was in the handshake. */
  readonly phonePublicKey: string
}

interface Session extends RelaySessionMaterial {
  readonly sealing: CipherKey
  readonly opening: CipherKey
}

/** The address at which the relay takes phones. What users are given is often the one for computers, or the bare host. */
export const normalizeRelayUrl = (address: string): string => {
  const url = new URL(address)
  url.protocol = url.protocol.replace(/^http/, "ws")
  const path = url.pathname.replace(/\/+$/, "")
  if (path === "" || path.endsWith(RELAY_PATH)) url.pathname = `${path}/mobile`
  return url.toString()
}

const parseMessage = (text: string): JsonObject | undefined => {
  try {
    const message: unknown = JSON.parse(text)
    return isJsonObject(message) ? message : undefined
  } catch {
    return undefined
  }
}

const decodeRandom = (text: unknown): Uint8Array | undefined => {
  try {
    return base64UrlToBytes(String(text), KEY_BYTES)
  } catch {
    return undefined
  }
}

/** One socket to the relay, over which texts go sealed to a computer and back. It serves for one connection. */
export class RelayTransport {
  readonly #options: RelayTransportOptions
  #socket: WebSocketLike | undefined
  #session: Session | undefined
  #isReady = false
  #hasEnded = false
  /** After a refused message, all later ones are dropped: their numbers can no longer be checked. */
  #hasRefused = false
  #sent = 0n
  #received = 0n
  /** Encryption is asynchronous. Each message, and the end of the connection, waits for the one before it. */
  readonly #sending = makeTurns()
  readonly #receiving = makeTurns()
  #handshakeTimer: ReturnType<typeof setTimeout> | undefined
  #heartbeat: ReturnType<typeof setInterval> | undefined
  #answerTimer: ReturnType<typeof setTimeout> | undefined

  constructor(options: RelayTransportOptions) {
    this.#options = options
  }

  connect(): void {
    const { bearerToken, device, deviceId, relayUrl } = this.#options
    if (this.#hasEnded) throw new Error("Relay transport is closed.")
    if (this.#socket !== undefined) throw new Error("Relay transport is already connected.")
    if (deviceId.trim() === "") throw new Error("二维码缺少电脑设备标识，已回退局域网直连。")
    const url = normalizeRelayUrl(relayUrl)
    console.info("[relay] connecting", withoutUrlSecrets(url))
    const socket = device.openWebSocket(url, { headers: { Authorization: `Bearer ${bearerToken}` } })
    Object.assign(socket, { binaryType: "arraybuffer" })
    this.#socket = socket
    socket.addEventListener("open", () => {
      this.#say({ type: "mobile_hello", device_id: deviceId })
      this.#handshakeTimer = setTimeout(
        () => socket.close(1000, "Relay session handshake timed out."),
        HANDSHAKE_TIMEOUT_MS
      )
    })
    socket.addEventListener("message", ({ data }) => void this.#receiving(() => this.#receive(data)))
    socket.addEventListener("error", () => console.warn("[relay] socket error"))
    socket.addEventListener("close", (event) => void this.#receiving(async () => this.#end(event)))
  }

  /** The session's terms, and the phone's public key. Null until the session is ready. */
  getSessionMaterial(): RelaySessionMaterial | null {
    return this.#isReady && this.#session !== undefined ? this.#session : null
  }

  send(text: string): void {
    const [session, socket] = [this.#session, this.#socket]
    if (session === undefined || socket?.readyState !== 1 || !this.#isReady || this.#hasEnded) {
      throw new Error("Relay session is not ready.")
    }
    const counter = ++this.#sent
    void this.#sending(async () => {
      try {
        const frame = await encryptRelayFrame(session.sealing, counter, new TextEncoder().encode(text))
        socket.send(frame)
      } catch {
        // The computer would miss a message without knowing it.
        this.#refuse(4103)
      }
    })
  }

  /** Closes the connection. Messages that were sent before still go out. */
  close(code = 1000, reason?: string): void {
    this.#hasEnded = true
    this.#stopTimers()
    void this.#sending(async () => this.#socket?.close(code, reason))
  }

  #say(message: RelaySocketMessage): void {
    this.#socket?.send(JSON.stringify(message))
  }

  /** Closes the socket. `onClose` follows with the socket's own event. */
  #refuse(code: keyof typeof REFUSALS): void {
    this.#hasRefused = true
    this.#socket?.close(code, REFUSALS[code])
  }

  async #receive(data: unknown): Promise<void> {
    if (this.#hasEnded || this.#hasRefused) return
    const message = typeof data === "string" ? parseMessage(data) : undefined
    if (message?.["type"] === "relay_disconnect" && typeof message["reason"] === "string") {
      this.#options.onRelayDisconnect?.(message["reason"])
      return this.#refuse(4109)
    }
    if (typeof data !== "string") return this.#isReady ? this.#open(data) : this.#refuse(4101)
    if (!this.#isReady) return this.#negotiate(message)
    if (message?.["type"] === "pong" || message?.["type"] === "heartbeat_ack") this.#hearSignOfLife()
    else this.#refuse(4102)
  }

  async #open(data: unknown): Promise<void> {
    const frame = data instanceof Uint8Array ? data : new Uint8Array(data as ArrayBuffer)
    if (this.#session === undefined || frame.length < SMALLEST_FRAME_BYTES) return this.#refuse(4103)
    const opened = await decryptRelayFrame(this.#session.opening, frame, this.#received).catch(
      () => undefined
    )
    if (opened === undefined) return this.#refuse(4104)
    const isAfterGap = opened.counter !== this.#received + 1n
    this.#received = opened.counter
    this.#hearSignOfLife()
    if (!this.#hasEnded) this.#options.onMessage(new TextDecoder().decode(opened.plaintext), isAfterGap)
  }

  async #negotiate(message: Readonly<Record<string, unknown>> | undefined): Promise<void> {
    if (message === undefined) return this.#refuse(4105)
    const { sessionId, type } = message
    if (type === "session_offer") {
      const desktopRandom = decodeRandom(message["desktopRandom"])
      if (typeof sessionId !== "string" || sessionId === "" || desktopRandom === undefined) {
        return this.#refuse(4106)
      }
      return this.#accept(sessionId, desktopRandom)
    }
    if (type !== "session_ready") return this.#refuse(4108)
    if (this.#session === undefined || sessionId !== this.#session.sessionId) return this.#refuse(4107)
    this.#isReady = true
    clearTimeout(this.#handshakeTimer)
    this.#heartbeat = setInterval(() => this.#beat(), HEARTBEAT_INTERVAL_MS)
    this.#options.onOpen?.()
  }

  async #accept(sessionId: string, desktopRandom: Uint8Array): Promise<void> {
    const { desktopPublicKey, device, deviceId, keyPair } = this.#options
    const phoneRandom = device.randomBytes(KEY_BYTES)
    const terms: RelaySessionTerms = { phoneRandom, desktopRandom, deviceId, sessionId }
    const phonePublicKey = bytesToBase64Url(keyPair.publicKey)
    try {
      const keys = deriveRelaySessionKeys(keyPair.privateKey, desktopPublicKey, terms)
      this.#session = {
        ...terms,
        phonePublicKey,
        sealing: await device.cipher(keys.phoneToDesktop),
        opening: await device.cipher(keys.desktopToPhone)
      }
    } catch {
      return this.#refuse(4106)
    }
    if (this.#hasEnded) return
    this.#say({
      type: "session_accept",
      sessionId,
      phonePublicKey,
      phoneRandom: bytesToBase64Url(phoneRandom)
    })
  }

  #beat(): void {
    try {
      this.#say({ type: "heartbeat" })
      this.#answerTimer ??= setTimeout(
        () => this.#giveUp(),
        this.#options.answerTimeoutMs ?? HEARTBEAT_TIMEOUT_MS
      )
    } catch {
      this.#giveUp()
    }
  }

  #hearSignOfLife(): void {
    clearTimeout(this.#answerTimer)
    this.#answerTimer = undefined
  }

  /** Ends the connection without waiting for the socket's own event, which may take minutes when the relay is gone. */
  #giveUp(): void {
    const event = { code: 4110, reason: "heartbeat_timeout" }
    this.#socket?.close(event.code, event.reason)
    void this.#receiving(async () => this.#end(event))
  }

  #end({ code, reason }: WebSocketEvent): void {
    if (this.#hasEnded) return
    console.warn("[relay] socket close", code, reason)
    this.#hasEnded = true
    this.#stopTimers()
    this.#options.onClose?.({ code, reason })
  }

  #stopTimers(): void {
    clearTimeout(this.#handshakeTimer)
    clearInterval(this.#heartbeat)
    this.#hearSignOfLife()
  }
}
