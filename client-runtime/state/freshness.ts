import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"

type Cell<A, E> = Atom.Atom<AsyncResult.AsyncResult<A, E>>

/** An answer older than this is asked for again: when a screen opens on it, and when somebody asks once. */
export const freshFor =
  (staleTimeMs: number) =>
  <A, E>(cell: Cell<A, E>): Cell<A, E> & { readonly staleTimeMs: number } =>
    Object.assign(Atom.swr(cell, { staleTime: staleTimeMs }), { staleTimeMs })

/** A failure counts as stale too: asking once then tries again. */
export const isStale = <A, E>(cell: Cell<A, E>, answer: AsyncResult.AsyncResult<A, E>): boolean =>
  "staleTimeMs" in cell &&
  !(AsyncResult.isSuccess(answer) && Date.now() - answer.timestamp < Number(cell.staleTimeMs))
