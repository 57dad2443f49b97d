import * as Effect from "effect/Effect"
import type { FromServerEncoded } from "effect/rpc/RpcMessage"
import type * as RpcServer from "effect/rpc/RpcServer"
import type { Speech } from "../speech.ts"

type Protocol = RpcServer.Protocol["Service"]
type Chunk = Extract<FromServerEncoded, { readonly _tag: "Chunk" }>

interface Question {
  readonly clientId: number
  readonly requestId: Chunk["requestId"]
  readonly method: string
}

/**
 * The streams to which clients are subscribed. What is sent here goes straight to the wire, so it may be something that no
 * handler could send.
 */
export class OpenStreams {
  readonly #speech: Speech
  #protocol: Protocol | undefined
  readonly #questions = new Map<string, Question>()
  /** Those questions that are answered bit by bit. */
  readonly #open = new Map<string, Question>()

  constructor(speech: Speech) {
    this.#speech = speech
  }

  /**
   * Wraps the protocol. It then notes every stream, puts all that is said and heard through `Speech`, and sends nothing
   * while `isSilent()` is true.
   */
  watch(protocol: Protocol, isSilent: () => boolean): Protocol {
    this.#protocol = protocol
    return {
      ...protocol,
      run: (hear) =>
        protocol.run((clientId, message) => {
          if (message._tag === "Request") {
            const { id, tag: method } = message
            this.#questions.set(`${clientId} ${id}`, { clientId, requestId: String(id), method })
          }
          return hear(clientId, this.#speech.heard(message))
        }),
      send: (clientId, response, transferables) => {
        if (isSilent()) return Effect.void
        if ("requestId" in response) {
          const key = `${clientId} ${response.requestId}`
          const question = this.#questions.get(key)
          if (response._tag === "Chunk" && question !== undefined) this.#open.set(key, question)
          if (response._tag === "Exit") this.#forget(key)
        }
        return protocol.send(clientId, this.#speech.said(response), transferables)
      }
    }
  }

  #forget(key: string): void {
    this.#questions.delete(key)
    this.#open.delete(key)
  }

  forget(clientId: number): void {
    for (const [key, question] of this.#questions) if (question.clientId === clientId) this.#forget(key)
  }

  /** To every subscriber, or to those of one method. */
  readonly send = (item: object, method?: string): Effect.Effect<void> =>
    Effect.suspend(() =>
      Effect.forEach(
        [...this.#open.values()].filter((stream) => method === undefined || stream.method === method),
        ({ clientId, requestId }) =>
          this.#protocol?.send(clientId, { _tag: "Chunk", requestId, values: [item] }) ?? Effect.void,
        { discard: true }
      )
    )
}
