import { isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import { VeskoraReviewError } from "@quarnix/contracts/product/reviewMethods"
import { COMPUTER_AWAY, userFacingErrorText } from "../../../theme/errorTexts"

/** What the computer says of a review is for the lawyer, whatever the language. */
export const reviewErrorMessage = (error: unknown): string => {
  if (error instanceof VeskoraReviewError && error.message.trim() !== "") return error.message
  return isLostConnection(error) ? COMPUTER_AWAY : userFacingErrorText(error, "操作没有成功，请稍后再试")
}
