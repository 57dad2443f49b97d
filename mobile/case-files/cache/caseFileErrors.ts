import { isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import * as Predicate from "effect/Predicate"
import { UserFacingError, userFacingErrorText } from "../../theme/text/errorTexts"

const UNREACHED = new Set([
  "network",
  "timeout",
  "transport",
  "endpoint-unavailable",
  "relay-unavailable",
  "remote-unavailable"
])

const SOCKET_FAILURE = /^Socket(?:Read|Write|Open|Close)Error$/

/** Whether the computer could not be reached. False for an error with which it has answered. */
export const isConnectionFailure = (error: unknown): boolean => {
  if (isLostConnection(error)) return true
  if (!Predicate.hasProperty(error, "_tag") || typeof error._tag !== "string") return false
  const reason = Predicate.hasProperty(error, "reason") ? error.reason : undefined
  if (error._tag === "ConnectionTransientError") return UNREACHED.has(String(reason))
  const { _tag: cause = error._tag } = (Predicate.isObject(reason) ? reason : {}) as {
    readonly _tag?: string
  }
  return SOCKET_FAILURE.test(cause)
}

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
