import { RegistryContext } from "@effect/atom-react/RegistryContext"
import type { ReportOptions } from "@quarnix/client-runtime/state/commandResult"
import { type AtomCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type * as AsyncResult from "effect/reactivity/AsyncResult"
import { useCallback, useContext } from "react"

/**
 * Gives a view the way to run a command. The promise never rejects: the result says how it ended. Views that tell the
 * user of a failure themselves turn its report off.
 */
export const useAtomCommand = <Input, A, E>(
  command: AtomCommand<Input, A, E>,
  options: string | ReportOptions = {}
): ((input: Input) => Promise<AsyncResult.AsyncResult<A, E>>) => {
  const registry = useContext(RegistryContext)
  const given = typeof options === "string" ? { label: options } : options
  const { reportDefect = true, reportFailure = true } = given
  const label = given.label ?? command.label
  return useCallback(
    (input: Input) => runAtomCommand(registry, command, input, { label, reportDefect, reportFailure }),
    [registry, command, label, reportDefect, reportFailure]
  )
}
