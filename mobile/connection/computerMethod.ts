import type { MethodInput, RequestMethod } from "@quarnix/client-runtime/rpc/environmentRpc"
import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type * as Duration from "effect/Duration"
import { runOrThrow } from "./runOrThrow"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** One method of the computers, as a function. It rejects with the computer's own error. */
export const computerMethod = <Method extends RequestMethod>(tag: Method, limit?: Duration.Input) => {
  const command = createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: `environment-command:${tag}`,
    tag,
    limit
  })
  return (environmentId: EnvironmentId, input: MethodInput<Method>) =>
    runOrThrow(command, { environmentId, input })
}
