import { EnvironmentRpcUnavailableError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { VeskoraImageError } from "@quarnix/contracts/product/imageMethods"
import { VeskoraReviewError } from "@quarnix/contracts/product/reviewMethods"

/** Whether the error comes from the tool's work on the computer. Its text is written for the lawyer. */
export const isOwnError = (error: unknown): error is VeskoraImageError | VeskoraReviewError =>
  error instanceof VeskoraReviewError || error instanceof VeskoraImageError

/** Whether the computer has certainly not done the work. After any other failure it may have. */
export const isRefusal = (error: unknown): boolean =>
  isOwnError(error) || error instanceof EnvironmentRpcUnavailableError
