import { isLostConnection, isRpcClientError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { UNCONFIRMED } from "../../connection/away"
import { showAlert } from "../../platform/screen/alerts"
import { toolErrorText } from "./toolErrorText"

/**
 * Tells the lawyer that a tool has failed. If only the answer got lost, the work may have begun: then it is not called a
 * failure, or she would have all of it done twice. Returns true in that case.
 */
export const tellToolFailure = (title: string, error: unknown): boolean => {
  const isUnconfirmed = isRpcClientError(error) && isLostConnection(error)
  const failure = isUnconfirmed ? UNCONFIRMED : { title, detail: toolErrorText(error) }
  showAlert(failure.title, failure.detail)
  return isUnconfirmed
}
