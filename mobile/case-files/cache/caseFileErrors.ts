import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import * as Predicate from "effect/Predicate"
import { isConnectionFailure } from "../../connection/connectionFailure"
import { UserFacingError, userFacingErrorText } from "../../theme/text/errorTexts"

const GONE = "文件不存在或已被移动"

const isGone = (error: object): boolean =>
  Predicate.hasProperty(error, "failure") &&
  (error.failure === "path_not_file" ||
    (Predicate.hasProperty(error, "operation") && error.operation === "realpath-target"))

/** Why a computer did not read out a file or a folder that it was asked for. Null where it was not reached. */
export const whyUnread = (error: unknown): string | null => {
  if (isConnectionFailure(error)) return null
  return Predicate.isObject(error) && isGone(error) ? GONE : userFacingErrorText(error, "电脑现在读不到它")
}

/** What the user is told when a file does not come. */
export const visibleRpcError = (error: unknown, isExport: boolean): unknown => {
  if (!(error instanceof VeskoraCaseFileError)) return error
  const { message, reason } = error
  if (reason === "not_found") return new UserFacingError(GONE)
  if (reason === "too_large") return new UserFacingError(message || "文件超过 500 MB，请在电脑上打开")
  return new UserFacingError((isExport && message) || "文件读取失败，请重试")
}
