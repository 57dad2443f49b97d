import { RegistryContext } from "@effect/atom-react/RegistryContext"
import { executeAtomQuery, type QueryOptions } from "@quarnix/client-runtime/state/commands"
import type * as AsyncResult from "effect/reactivity/AsyncResult"
import type * as Atom from "effect/reactivity/Atom"
import { useCallback, useContext } from "react"

/**
 * Gives a view the way to ask once, at the moment of a press. An answer that is already there and fresh is taken, unless
 * `refresh` asks for a new one. The promise never rejects: the result says how it ended.
 */
export const useAtomQueryRunner = <Input, A, E>(
  cellOf: (input: Input) => Atom.Atom<AsyncResult.AsyncResult<A, E>>,
  options: string | Omit<QueryOptions, "signal"> = {}
): ((input: Input) => Promise<AsyncResult.AsyncResult<A, E>>) => {
  const registry = useContext(RegistryContext)
  const {
    label,
    refresh = false,
    reportDefect = true,
    reportFailure = true
  } = typeof options === "string" ? { label: options } : options
  return useCallback(
    (input: Input) => {
      const cell = cellOf(input)
      const name = label ?? cell.label?.[0] ?? "atom query"
      return executeAtomQuery(registry, cell, { label: name, refresh, reportDefect, reportFailure })
    },
    [registry, cellOf, label, refresh, reportDefect, reportFailure]
  )
}
