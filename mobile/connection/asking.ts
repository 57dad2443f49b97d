import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { type AtomCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"

/** A call to one computer that answers with its value, and rejects with the computer's own error. */
export const asking =
  <Input, A, E>(
    environmentId: EnvironmentId,
    command: AtomCommand<{ readonly environmentId: EnvironmentId; readonly input: Input }, A, E>
  ) =>
  async (input: Input): Promise<A> => {
    const quietly = { reportFailure: false, reportDefect: false }
    const result = await runAtomCommand(appAtomRegistry, command, { environmentId, input }, quietly)
    if (AsyncResult.isFailure(result)) throw squashAtomCommandFailure(result)
    return AsyncResult.getOrThrow(result)
  }
