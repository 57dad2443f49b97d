import {
  AuthAccessTokenType,
  AuthEnvironmentBootstrapTokenType,
  AuthStandardClientScopes,
  AuthTokenExchangeGrantType
} from "@quarnix/contracts/environment/authorization"
import { randomUUID } from "node:crypto"

// A phone made of fetch and a socket: nothing in here knows how the server is written.

type Message = Record<string, unknown>

export const fetchToken = async (pairingLink: string): Promise<Response> => {
  const { origin, hash } = new URL(pairingLink)
  return fetch(`${origin}/oauth/token`, {
    method: "POST",
    body: new URLSearchParams({
      grant_type: AuthTokenExchangeGrantType,
      subject_token: new URLSearchParams(hash.slice(1)).get("token") ?? "",
      subject_token_type: AuthEnvironmentBootstrapTokenType,
      requested_token_type: AuthAccessTokenType,
      scope: AuthStandardClientScopes.join(" "),
      client_label: "测试手机",
      client_device_type: "mobile"
    })
  })
}

/** One socket. Calls are answered in any order; streams go on until the socket closes. */
export class PhoneSocket {
  readonly closed: Promise<void>
  readonly #socket: WebSocket
  readonly #onMessage = new Map<string, (message: Message) => void>()
  #calls = 0

  private constructor(socket: WebSocket) {
    this.#socket = socket
    this.closed = new Promise((resolve) => socket.addEventListener("close", () => resolve()))
    socket.addEventListener("message", ({ data }) => {
      const messages = [JSON.parse(String(data))].flat()
      for (const message of messages) this.#onMessage.get(String(message.requestId))?.(message)
    })
  }

  /** Rejects when the server does not open the socket. */
  static async open(url: string): Promise<PhoneSocket> {
    const socket = new WebSocket(url)
    const phone = new PhoneSocket(socket)
    await new Promise((resolve, reject) => {
      socket.addEventListener("open", resolve)
      socket.addEventListener("error", () => reject(new Error("the socket was refused")))
    })
    return phone
  }

  close(): void {
    this.#socket.close()
  }

  /** The answer's value; rejects with what the server said went wrong. */
  call<Value = unknown>(method: string, payload: unknown = {}): Promise<Value> {
    return new Promise((resolve, reject) => {
      const id = this.#request(method, payload, (message) => {
        if (message["_tag"] !== "Exit") return
        this.#onMessage.delete(id)
        const exit = message["exit"] as { _tag: string; value: Value; cause: unknown }
        if (exit._tag === "Success") resolve(exit.value)
        else reject(exit.cause)
      })
    })
  }

  /** Calls `onItem` for each item as it comes. The answer resolves with the reason once the server ends the stream. */
  subscribe(method: string, payload: unknown, onItem: (item: any) => void): Promise<unknown> {
    return new Promise((resolve) => {
      const id = this.#request(method, payload, (message) => {
        if (message["_tag"] === "Exit") return resolve(message["exit"])
        for (const item of message["values"] as ReadonlyArray<unknown>) onItem(item)
        this.#send({ _tag: "Ack", requestId: id })
      })
    })
  }

  #request(tag: string, payload: unknown, onMessage: (message: Message) => void): string {
    const id = String(this.#calls++)
    this.#onMessage.set(id, onMessage)
    this.#send({ _tag: "Request", id, tag, payload, headers: [] })
    return id
  }

  #send(message: Message): void {
    this.#socket.send(JSON.stringify(message))
  }
}

export class Phone {
  readonly origin: string
  readonly #id = randomUUID()
  readonly #token: string

  constructor(origin: string, token: string) {
    this.origin = origin
    this.#token = token
  }

  static async pair(pairingLink: string | null): Promise<Phone> {
    if (pairingLink === null) throw new Error("no pairing link is open")
    const answer = await (await fetchToken(pairingLink)).json()
    return new Phone(new URL(pairingLink).origin, answer.access_token)
  }

  fetch(path: string, init: RequestInit = {}): Promise<Response> {
    return fetch(this.origin + path, {
      ...init,
      headers: { ...(init.headers as Record<string, string>), authorization: `Bearer ${this.#token}` }
    })
  }

  async socketUrl(): Promise<string> {
    const { ticket } = await (await this.fetch("/api/auth/websocket-ticket", { method: "POST" })).json()
    return `${this.origin.replace("http", "ws")}/ws?wsTicket=${ticket}`
  }

  /** Says what it can deal with, as the app does, if that is anything. Older computers do not listen. */
  async connect(features: ReadonlyArray<string> = ["rich-blocks-v1", "conv-sync-v2"]): Promise<PhoneSocket> {
    const socket = await PhoneSocket.open(await this.socketUrl())
    if (features.length === 0) return socket
    const device = { id: this.#id, label: "测试手机", platform: "android", features }
    await socket.call("veskora.registerDevice", { device }).catch(() => undefined)
    return socket
  }
}
