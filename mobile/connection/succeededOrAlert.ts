import { EnvironmentRpcUnavailableError, isUnanswered } from "@quarnix/client-runtime/rpc/environmentRpc"
import {
  isAtomCommandInterrupted,
  squashAtomCommandFailure
} from "@quarnix/client-runtime/state/commandResult"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { showAlert } from "../platform/screen/alerts"
import { userFacingErrorText } from "../theme/text/errorTexts"
import { UNCONFIRMED, whyAway } from "./away"

/** What the user is told of a command that failed. */
export interface CommandFailure {
  readonly title: string
  readonly detail: string
  /** True if the command never left the phone. The reason, such as no network, may be over while the user still reads it. */
  readonly isUnsent?: boolean
}

/**
 * What to tell the user of a command that failed: in the computer's own words where they are meant for her, else in `otherwise`.
 * Null for a command that succeeded, and for one that was merely interrupted.
 */
export const commandFailure = (
  result: AsyncResult.AsyncResult<unknown, unknown>,
  {
    otherwise,
    title,
    unsent = title
  }: { readonly title: string; readonly otherwise: string; readonly unsent?: string }
): CommandFailure | null => {
  if (!AsyncResult.isFailure(result) || isAtomCommandInterrupted(result)) return null
  const failure = squashAtomCommandFailure(result)
  if (failure instanceof EnvironmentRpcUnavailableError)
    return { title: unsent, detail: whyAway(), isUnsent: true }
  return isUnanswered(failure) ? UNCONFIRMED : { title, detail: userFacingErrorText(failure, otherwise) }
}

/** Whether the computer has not answered: it may have done what it was asked. */
export const mayHaveArrived = (result: AsyncResult.AsyncResult<unknown, unknown>): boolean =>
  AsyncResult.isFailure(result) && isUnanswered(squashAtomCommandFailure(result))

/** Tells the user that a command failed, and answers whether it succeeded. */
export const succeededOrAlert = (
  result: AsyncResult.AsyncResult<unknown, unknown>,
  title: string,
  otherwise: string
): boolean => {
  const failure = commandFailure(result, { title, otherwise })
  if (failure !== null) showAlert(failure.title, failure.detail)
  return AsyncResult.isSuccess(result)
}
