import type { AtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { runOrThrow } from "./runOrThrow"

/** A call to one computer that answers with its value, and rejects with the computer's own error. */
export const asking =
  <Input, A, E>(
    environmentId: EnvironmentId,
    command: AtomCommand<{ readonly environmentId: EnvironmentId; readonly input: Input }, A, E>
  ) =>
  (input: Input): Promise<A> =>
    runOrThrow(command, { environmentId, input })
