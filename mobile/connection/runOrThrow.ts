import { EnvironmentRpcUnavailableError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { type AtomCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { whyAway } from "./away"

/** Runs a command as one step of longer work. Rejects with the error of the computer or the connection, and logs nothing. */
export const runOrThrow = async <Input, A, E>(
  command: AtomCommand<Input, A, E>,
  input: Input
): Promise<A> => {
  const result = await runAtomCommand(appAtomRegistry, command, input, {
    reportFailure: false,
    reportDefect: false
  })
  if (AsyncResult.isSuccess(result)) return result.value
  const failure = AsyncResult.isFailure(result)
    ? squashAtomCommandFailure(result)
    : new Error("No answer came.")
  // This message is what the user reads.
  throw failure instanceof EnvironmentRpcUnavailableError
    ? new EnvironmentRpcUnavailableError({ environmentId: failure.environmentId, message: whyAway() })
    : failure
}
