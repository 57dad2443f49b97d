import { isUnanswered } from "@quarnix/client-runtime/rpc/environmentRpc"
import { UNCONFIRMED } from "../../connection/away"
import { showAlert } from "../../platform/screen/alerts"
import { toolErrorText } from "./toolErrorText"

/**
 * Tells the lawyer that a tool has failed. If the computer has not answered, the work may have begun: then it is not called a
 * failure, or she would have all of it done twice. Returns true in that case.
 */
export const tellToolFailure = (title: string, error: unknown): boolean => {
  const mayHaveBegun = isUnanswered(error)
  const failure = mayHaveBegun ? UNCONFIRMED : { title, detail: toolErrorText(error) }
  showAlert(failure.title, failure.detail)
  return mayHaveBegun
}
