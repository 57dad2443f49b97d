import * as Effect from "effect/Effect"
import type { FromServerEncoded } from "effect/rpc/RpcMessage"
import type * as RpcServer from "effect/rpc/RpcServer"
import type { PathsOfComputer } from "../windowsPaths.ts"

type Protocol = RpcServer.Protocol["Service"]
type Chunk = Extract<FromServerEncoded, { readonly _tag: "Chunk" }>

interface OpenStream {
  readonly clientId: number
  readonly requestId: Chunk["requestId"]
}

/** The streams that clients are subscribed to, seen from the wire: there one can send what no handler may. */
export class OpenStreams {
  readonly #paths: PathsOfComputer
  #protocol: Protocol | undefined
  readonly #open = new Map<string, OpenStream>()

  constructor(paths: PathsOfComputer) {
    this.#paths = paths
  }

  /**
   * The protocol, with every stream noted that goes over it, and paths as the computer writes them. While `isSilent` says
   * so, nothing goes out.
   */
  watch(protocol: Protocol, isSilent: () => boolean): Protocol {
    this.#protocol = protocol
    return {
      ...protocol,
      run: (hear) => protocol.run((clientId, message) => hear(clientId, this.#paths.heard(message))),
      send: (clientId, response, transferables) => {
        if (isSilent()) return Effect.void
        if (response._tag === "Chunk") {
          const { requestId } = response
          this.#open.set(`${clientId} ${requestId}`, { clientId, requestId })
        }
        if (response._tag === "Exit") this.#open.delete(`${clientId} ${response.requestId}`)
        return protocol.send(clientId, this.#paths.said(response), transferables)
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
