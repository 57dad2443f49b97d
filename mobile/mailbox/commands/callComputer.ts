import { isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import { isUnanswered } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { UNCONFIRMED } from "../../connection/away"
import { computerMethod } from "../../connection/computerMethod"
import { environmentPresentations } from "../../connection/computers/environments"
import { serverEnvironment } from "../../connection/environmentServers"
import { UserFacingError, userFacingErrorText } from "../../theme/text/errorTexts"
import { supportsWorkbench } from "../records/workbenchAnswers"
import {
  type AnyOperation,
  type Method,
  METHODS,
  type OperationInput,
  type OperationReply
} from "./operation"
import type { OfflineOperation } from "./queuedCommand"

// A connected computer is called directly. The same operations wait in its mailbox while it is away.

/** A connected computer that has not answered by then is tried through its mailbox. */
const TIME_LIMIT = "15 seconds"

const calls = Object.fromEntries(
  Object.entries(METHODS).map(([operation, method]) => [operation, computerMethod(method, TIME_LIMIT)])
) as {
  readonly [Operation in OfflineOperation]: ReturnType<typeof computerMethod<Method<Operation>>>
}

export const NOT_DONE = "操作没有成功，请稍后再试"

/** What the lawyer is told of something that came to nothing. */
export interface WhyNotDone {
  readonly message: string
  /** Set only if the computer has not answered. It may have done it, and no title may say that it failed. */
  readonly title?: string
}

export const whyNotDone = (error: unknown): WhyNotDone =>
  isUnanswered(error)
    ? { title: UNCONFIRMED.title, message: UNCONFIRMED.detail }
    : { message: userFacingErrorText(error, NOT_DONE) }

const connectionOf = (environmentId: string) =>
  appAtomRegistry.get(environmentPresentations.presentationAtom(EnvironmentId.make(environmentId)))
    ?.connection

export const isConnected = (environmentId: string): boolean =>
  connectionOf(environmentId)?.phase === "connected"

/** True while the computer is not connected, but nobody can say yet that it is away. */
export const isComing = (environmentId: string): boolean => {
  const connection = connectionOf(environmentId)
  return connection === undefined || (connection.phase !== "connected" && isReachedSoon(connection))
}

/** The errors with which a computer says that it will not do something, however often it is asked. */
const REFUSALS = new Set([
  "VeskoraAssistantError",
  "VeskoraCaseError",
  "VeskoraWorkbenchError",
  "EnvironmentAuthorizationError"
])

export const isRefusal = (error: unknown): boolean =>
  error instanceof UserFacingError ||
  (typeof error === "object" && error !== null && "_tag" in error && REFUSALS.has(String(error._tag)))

/** Whether the lawyer lets the steward do what the card proposes, for the first time or once more. */
export const isApproval = ({ decision }: Pick<OperationInput<"assistant.decide">, "decision">): boolean =>
  decision === "approve" || decision === "retry"

/**
 * In place of a refusal, a computer may answer with the card as it was decided elsewhere before. Gives the sentence that tells
 * the lawyer so, or null if that does not contradict her decision.
 */
const decidedElsewhere = ({ op, payload }: AnyOperation, reply: object): string | null => {
  if (op !== "assistant.answer" && op !== "assistant.decide") return null
  const status = (reply as OperationReply<typeof op>).card?.status
  if (op === "assistant.answer" || isApproval(payload))
    return status === "dismissed" ? "这件事已经在别处点了“不用”。" : null
  return payload.decision === "dismiss" && status === "done" ? "这件事已经在别处办好了。" : null
}

/**
 * Throws for dates and to-dos of an older computer. It shows them in its cases, but has never heard of changing them, and
 * would not say so.
 */
export const refuseIfTooOld = (environmentId: string, operation: OfflineOperation): void => {
  const config = appAtomRegistry.get(serverEnvironment.configValueAtom(EnvironmentId.make(environmentId)))
  if (!operation.startsWith("workbench.") || config === null) return
  if (!supportsWorkbench(config.environment.capabilities))
    throw new UserFacingError("这台电脑的梧岚版本太旧，请先更新")
}

/** Rejects with the computer's own error, also when it answers that it has not done it. */
export const callComputer = async <Operation extends OfflineOperation>(
  environmentId: string,
  operation: Operation,
  input: OperationInput<Operation>
): Promise<OperationReply<Operation>> => {
  refuseIfTooOld(environmentId, operation)
  const reply = await calls[operation](EnvironmentId.make(environmentId), input as never)
  if (!reply.ok) throw new UserFacingError(NOT_DONE)
  const otherwise = decidedElsewhere({ op: operation, payload: input } as AnyOperation, reply)
  if (otherwise !== null) throw new UserFacingError(otherwise)
  return reply as OperationReply<Operation>
}
