import { isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import { whyAway } from "../../connection/away"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { isOwnError } from "./refusal"

/** Errors of the computer's own work are written for the lawyer, so they are shown as they are, in any language. */
export const toolErrorText = (error: unknown, fallback = "操作没有成功，请稍后再试"): string => {
  if (isOwnError(error) && error.message.trim() !== "") return error.message
  return isLostConnection(error) ? whyAway() : userFacingErrorText(error, fallback)
}
