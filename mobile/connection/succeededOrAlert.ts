import { EnvironmentRpcUnavailableError } from "@quarnix/client-runtime/rpc/environmentRpc"
import {
  isAtomCommandInterrupted,
  squashAtomCommandFailure
} from "@quarnix/client-runtime/state/commandResult"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { showAlert } from "../platform/screen/alerts"
import { userFacingErrorText } from "../theme/errorTexts"
import { whyAway } from "./away"

/**
 * Tells the user that a command failed, in its own words where they are meant for her, else in `otherwise`. Answers
 * whether the command succeeded. One that was merely interrupted has not, but is nothing to speak of.
 */
export const succeededOrAlert = (
  result: AsyncResult.AsyncResult<unknown, unknown>,
  title: string,
  otherwise: string
): boolean => {
  if (AsyncResult.isFailure(result) && !isAtomCommandInterrupted(result)) {
    const failure = squashAtomCommandFailure(result)
    const isAway = failure instanceof EnvironmentRpcUnavailableError
    showAlert(title, isAway ? whyAway() : userFacingErrorText(failure, otherwise), [{ text: "知道了" }])
  }
  return AsyncResult.isSuccess(result)
}
