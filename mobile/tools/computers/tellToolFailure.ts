import { isLostConnection, isRpcClientError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { UNCONFIRMED } from "../../connection/away"
import { showAlert } from "../../platform/screen/alerts"
import { toolErrorText } from "./toolErrorText"

/**
 * What may have begun is not said to have failed: the computer would do all of it a second time. Answers whether that is so.
 */
export const tellToolFailure = (title: string, error: unknown): boolean => {
  const isUnconfirmed = isRpcClientError(error) && isLostConnection(error)
  const failure = isUnconfirmed ? UNCONFIRMED : { title, detail: toolErrorText(error) }
  showAlert(failure.title, failure.detail)
  return isUnconfirmed
}
