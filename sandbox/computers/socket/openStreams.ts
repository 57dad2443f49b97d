import * as Effect from "effect/Effect"
import type { FromServerEncoded } from "effect/rpc/RpcMessage"
import type * as RpcServer from "effect/rpc/RpcServer"

type Protocol = RpcServer.Protocol["Service"]
type Chunk = Extract<FromServerEncoded, { readonly _tag: "Chunk" }>

interface OpenStream {
  readonly clientId: number
  readonly requestId: Chunk["requestId"]
}

/** The streams that clients are subscribed to, seen from the wire: there one can send what no handler may. */
export class OpenStreams {
  #protocol: Protocol | undefined
  readonly #open = new Map<string, OpenStream>()

  /** The protocol, with every stream noted that goes over it. While `isSilent` says so, nothing goes out. */
  watch(protocol: Protocol, isSilent: () => boolean): Protocol {
    this.#protocol = protocol
    return {
      ...protocol,
      send: (clientId, response, transferables) => {
        if (isSilent()) return Effect.void
        if (response._tag === "Chunk") {
          const { requestId } = response
          this.#open.set(`${clientId} ${requestId}`, { clientId, requestId })
        }
        if (response._tag === "Exit") this.#open.delete(`${clientId} ${response.requestId}`)
        return protocol.send(clientId, response, transferables)
      }
    }
  }

  forget(clientId: number): void {
    for (const [key, stream] of this.#open) if (stream.clientId === clientId) this.#open.delete(key)
  }

  /** One record of a kind that does not exist, to every subscriber. */
  readonly sendNonsense: Effect.Effect<void> = Effect.suspend(() =>
    Effect.forEach(
      [...this.#open.values()],
      ({ clientId, requestId }) =>
        this.#protocol?.send(clientId, { _tag: "Chunk", requestId, values: [{ kind: "nonsense" }] }) ??
        Effect.void,
      { discard: true }
    )
  )
}
