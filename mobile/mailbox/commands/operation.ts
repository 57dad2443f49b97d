import type { MethodInput, RequestSuccess } from "@quarnix/client-runtime/rpc/environmentRpc"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { OfflineCommand, OfflineOperation } from "./queuedCommand"

/** The method with which a connected computer is asked for each operation. */
export const METHODS = {
  "assistant.answer": WS_METHODS.veskoraAssistantAnswer,
  "assistant.decide": WS_METHODS.veskoraAssistantDecide,
  "assistant.sendPrompt": WS_METHODS.veskoraAssistantSendPrompt,
  "workbench.completeEvent": WS_METHODS.veskoraWorkbenchCompleteEvent,
  "workbench.completeTask": WS_METHODS.veskoraWorkbenchCompleteTask,
  "workbench.createEvent": WS_METHODS.veskoraWorkbenchCreateEvent,
  "workbench.createTask": WS_METHODS.veskoraWorkbenchCreateTask
} as const satisfies Record<OfflineOperation, string>

export type Method<Operation extends OfflineOperation> = (typeof METHODS)[Operation]

export type OperationInput<Operation extends OfflineOperation> = MethodInput<Method<Operation>>
export type OperationReply<Operation extends OfflineOperation> = RequestSuccess<Method<Operation>>

/** What a lawyer can decide, each with its own input. */
export type AnyOperation = {
  readonly [Op in OfflineOperation]: { readonly op: Op; readonly payload: OperationInput<Op> }
}[OfflineOperation]

/** The cast is safe: this phone wrote each waiting command from an operation and that operation's input. */
export const operationOf = ({ op, payload }: Pick<OfflineCommand, "op" | "payload">) =>
  ({ op, payload }) as AnyOperation
