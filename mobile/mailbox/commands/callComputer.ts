import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import type { MethodInput, RequestSuccess } from "@quarnix/client-runtime/rpc/environmentRpc"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { environmentPresentations } from "../../connection/computers/environments"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { runOrThrow } from "../../connection/runOrThrow"
import { UserFacingError } from "../../theme/text/errorTexts"
import type { OfflineOperation } from "./commandOutbox"

// A connected computer is called directly. The same operations wait in its mailbox while it is away.

const METHODS = {
  "assistant.answer": WS_METHODS.veskoraAssistantAnswer,
  "assistant.decide": WS_METHODS.veskoraAssistantDecide,
  "assistant.sendPrompt": WS_METHODS.veskoraAssistantSendPrompt,
  "workbench.completeEvent": WS_METHODS.veskoraWorkbenchCompleteEvent,
  "workbench.completeTask": WS_METHODS.veskoraWorkbenchCompleteTask,
  "workbench.createEvent": WS_METHODS.veskoraWorkbenchCreateEvent,
  "workbench.createTask": WS_METHODS.veskoraWorkbenchCreateTask
} as const satisfies Record<OfflineOperation, string>

type Method<Operation extends OfflineOperation> = (typeof METHODS)[Operation]

export type OperationInput<Operation extends OfflineOperation> = MethodInput<Method<Operation>>
export type OperationReply<Operation extends OfflineOperation> = RequestSuccess<Method<Operation>>

/** A connected computer that has not answered by then is tried through its mailbox. */
const TIME_LIMIT = "15 seconds"

const commands = Object.fromEntries(
  Object.entries(METHODS).map(([operation, tag]) => [
    operation,
    createEnvironmentRpcCommand(connectionAtomRuntime, {
      label: `environment-command:${operation}`,
      tag,
      limit: TIME_LIMIT
    })
  ])
) as Record<
  OfflineOperation,
  ReturnType<typeof createEnvironmentRpcCommand<never, never, Method<OfflineOperation>>>
>

export const NOT_DONE = "操作没有成功，请稍后再试"

export const isConnected = (environmentId: string): boolean =>
  appAtomRegistry.get(environmentPresentations.presentationAtom(EnvironmentId.make(environmentId)))
    ?.connection.phase === "connected"

/** What the computer says of itself when it will not do something, however often it is asked. */
const REFUSALS = new Set([
  "VeskoraAssistantError",
  "VeskoraCaseError",
  "VeskoraWorkbenchError",
  "EnvironmentAuthorizationError"
])

export const isRefusal = (error: unknown): boolean =>
  error instanceof UserFacingError ||
  (typeof error === "object" && error !== null && "_tag" in error && REFUSALS.has(String(error._tag)))

/** Rejects with the computer's own error, also when it answers that it has not done it. */
export const callComputer = async <Operation extends OfflineOperation>(
  environmentId: string,
  operation: Operation,
  input: OperationInput<Operation>
): Promise<OperationReply<Operation>> => {
  const asked = { environmentId: EnvironmentId.make(environmentId), input: input as never }
  const reply = await runOrThrow(commands[operation], asked)
  if (!reply.ok) throw new UserFacingError(NOT_DONE)
  return reply as OperationReply<Operation>
}
