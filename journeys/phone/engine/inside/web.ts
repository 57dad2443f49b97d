import type { HttpAnswer } from "../recording.ts"
import { setTimeout } from "./clock.ts"
import { answerTo } from "./recorded.ts"

export const fetch = async (address: string, { method = "GET" } = {}) => {
  const answer = answerTo(`${method} ${address}`) as HttpAnswer | undefined
  if (answer === undefined) throw new TypeError(`Nobody ever answered ${method} ${address}`)
  const { headers, status, url } = answer
  const bytes = Buffer.from(answer.body, "base64")
  const pieces = [bytes]
  return {
    headers,
    status,
    url,
    ok: status < 400,
    text: async () => new TextDecoder().decode(bytes),
    bytes: async () => bytes,
    arrayBuffer: async () => bytes.buffer,
    body: { cancel: async () => {}, getReader: () => ({ read: async () => ({ value: pieces.pop() }) }) }
  }
}

/** Recorded answers come at once, so there is nothing to abort. */
export class AbortController {
  readonly signal = {}
  abort() {}
}
export const AbortSignal = { any: () => ({}) }

type Listener = (event: object) => void

/** A socket to a computer that gives its recorded answers again. */
export class WebSocket {
  readonly protocol = ""
  readonly #listeners: Array<readonly [event: string, listener: Listener]> = []
  constructor() {
    this.#tell("open", {})
  }
  #tell(event: string, parts: object) {
    setTimeout(() => {
      for (const [name, listener] of this.#listeners) if (name === event) listener(parts)
    })
  }
  addEventListener(event: string, listener: Listener) {
    this.#listeners.push([event, listener])
  }
  send(text: string) {
    const { _tag, id, payload, tag } = JSON.parse(text)
    const answers =
      _tag === "Ping" ? [{ _tag: "Pong" }] : (answerTo(`${tag} ${JSON.stringify(payload)}`) ?? [])
    for (const answer of answers as ReadonlyArray<object>) {
      this.#tell("message", { data: JSON.stringify({ ...answer, requestId: id }) })
    }
  }
  close() {}
}
