import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../../../connection/computerMethod"

/** A computer's methods for contract reviews. */
export const contractReviews = {
  list: computerMethod(WS_METHODS.veskoraReviewList),
  start: computerMethod(WS_METHODS.veskoraReviewStart),
  get: computerMethod(WS_METHODS.veskoraReviewGet),
  confirm: computerMethod(WS_METHODS.veskoraReviewConfirm),
  decide: computerMethod(WS_METHODS.veskoraReviewDecide),
  retry: computerMethod(WS_METHODS.veskoraReviewRetry),
  opinion: computerMethod(WS_METHODS.veskoraReviewOpinion)
}
