import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { type AtomCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Result from "effect/reactivity/AsyncResult"

/** The value of a result, or its error thrown. */
export const valueOrThrow = <A, E>(result: AsyncResult.AsyncResult<A, E>): A => {
  if (Result.isFailure(result)) throw squashAtomCommandFailure(result)
  return Result.getOrThrow(result)
}

/** A call to one computer that answers with its value, and rejects with the computer's own error. */
export const asking =
  <Input, A, E>(
    environmentId: EnvironmentId,
    command: AtomCommand<{ readonly environmentId: EnvironmentId; readonly input: Input }, A, E>
  ) =>
  async (input: Input): Promise<A> =>
    valueOrThrow(
      await runAtomCommand(
        appAtomRegistry,
        command,
        { environmentId, input },
        { reportFailure: false, reportDefect: false }
      )
    )
