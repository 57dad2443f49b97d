import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import type * as Socket from "effect/socket/Socket"
import { randomBytes } from "node:crypto"
import type { ClientSession } from "../access.ts"

/** Set by the server on every call that arrives over a socket, to name the connection that it came from. */
export const CONNECTION_HEADER = "x-connection"

/** One open socket of a client. */
export interface Connection {
  /** Nobody else can name this connection, not even a client that says whose call it sends. */
  readonly key: string
  readonly session: ClientSession
  /** Milliseconds since the epoch. */
  readonly connectedAt: number
  readonly dropped: Deferred.Deferred<void>
}

/** Answers the calls of a client for as long as its socket is open, or until somebody drops it. */
export type AnswerCalls = (
  session: ClientSession,
  socket: Effect.Effect<Socket.Socket>
) => Effect.Effect<void>

export class Connections {
  /**
   * Set once the computer's methods are served. The relay uses it to have calls answered that come over a sealed session.
   */
  answer: AnswerCalls = () => Effect.die("The computer has not started.")
  readonly #open = new Map<string, Connection>()

  get all(): ReadonlyArray<Connection> {
    return [...this.#open.values()]
  }

  find(key: string | undefined): Connection | undefined {
    return key === undefined ? undefined : this.#open.get(key)
  }

  /** Opens a connection for as long as `use` runs, or until somebody drops it. */
  hold<A, E, R>(
    session: ClientSession,
    use: (connection: Connection) => Effect.Effect<A, E, R>
  ): Effect.Effect<A | void, E, R> {
    return Effect.suspend(() => {
      const connection: Connection = {
        key: randomBytes(16).toString("hex"),
        session,
        connectedAt: Date.now(),
        dropped: Deferred.makeUnsafe()
      }
      this.#open.set(connection.key, connection)
      return Effect.raceFirst(use(connection), Deferred.await(connection.dropped)).pipe(
        Effect.ensuring(Effect.sync(() => this.#open.delete(connection.key)))
      )
    })
  }

  drop(which: (connection: Connection) => boolean): Effect.Effect<void> {
    return Effect.suspend(() =>
      Effect.forEach(this.all.filter(which), ({ dropped }) => Deferred.succeed(dropped, undefined), {
        discard: true
      })
    )
  }
}
