import { useAtomRefresh, useAtomValue } from "@effect/atom-react/Hooks"
import * as Cause from "effect/Cause"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"

/** An asynchronous cell as a screen wants it. */
interface EnvironmentQueryState<A> {
  readonly data: A | null
  /** The error's own message, often in English. Show it through `userFacingErrorText`. */
  readonly error: string | null
  readonly isPending: boolean
  readonly refresh: () => void
}

const noQueryAtom = Atom.make(AsyncResult.initial<never, never>()).pipe(
  Atom.withLabel("mobile-environment-query:empty")
)

const queryError = (result: AsyncResult.AsyncResult<unknown, unknown>): string | null => {
  if (!AsyncResult.isFailure(result)) return null
  const error = Cause.squash(result.cause)
  return error instanceof Error && error.message.trim() !== "" ? error.message : "电脑请求失败。"
}

/** Follows an asynchronous cell. Without a cell there is no data, and nothing is waited for. */
export const useEnvironmentQuery = <A, E>(
  cell: Atom.Atom<AsyncResult.AsyncResult<A, E>> | null
): EnvironmentQueryState<A> => {
  const source: Atom.Atom<AsyncResult.AsyncResult<A, E>> = cell ?? noQueryAtom
  const result = useAtomValue(source)
  const refresh = useAtomRefresh(source)
  return {
    data: AsyncResult.getOrElse(result, () => null),
    error: queryError(result),
    isPending: result.waiting,
    refresh
  }
}
