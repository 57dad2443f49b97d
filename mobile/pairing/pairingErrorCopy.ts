import * as Predicate from "effect/Predicate"
import { looksLikeChineseCopy } from "../theme/text/errorTexts"

export const PAIRING_ERROR_ADDRESS = "地址格式不正确，请按 192.168.1.100:8080 的格式填写"
export const PAIRING_ERROR_INVALID_CODE = "配对码无效或已过期，请在电脑上重新生成"
export const PAIRING_ERROR_UNREACHABLE = "连不上这台电脑，请确认地址正确、电脑已打开梧岚"
export const PAIRING_ERROR_CLOCK = "手机和电脑的日期时间不一致，请都设为自动后重试"
export const PAIRING_ERROR_FORBIDDEN = "这台电脑没有授权这部手机，请在电脑上重新生成配对码后再试"
export const PAIRING_ERROR_BAD_INFO = "配对信息有误，请在电脑上重新生成配对码"
export const PAIRING_ERROR_UNSUPPORTED = "这台电脑上的梧岚版本太旧，请先更新电脑端"
export const PAIRING_ERROR_GENERIC = "配对没有成功，请稍后重试"

/**
 * What a failure's English message tells more exactly than its type. The first row that matches counts: a wrong clock
 * makes codes look expired, and a computer that refuses a code may also call itself unavailable.
 */
const MESSAGES: ReadonlyArray<readonly [RegExp, string]> = [
  [/clock skew|date and time|time_window/, PAIRING_ERROR_CLOCK],
  [
    /credential is invalid|invalid[_ ](?:credential|token|pairing|code)|expired|unauthori[sz]ed|status 401|rejected the (?:cloud session|dpop|authenticated request)/,
    PAIRING_ERROR_INVALID_CODE
  ],
  [/does not grant|forbidden|status 403|not authorized|link proof|publish proof/, PAIRING_ERROR_FORBIDDEN],
  [
    /fetch failed|network request failed|network error|timed? ?out|econn|enotfound|ehostunreach|unreachable|offline|could not reach|has no active link|cannot provision|could not link|internal error|status 5\d\d|could not authorize/,
    PAIRING_ERROR_UNREACHABLE
  ],
  [/could not be found|status 404|rejected the authentication request|unavailable/, PAIRING_ERROR_BAD_INFO]
]

const BLOCKED = new Map([
  ["authentication", PAIRING_ERROR_INVALID_CODE],
  ["permission", PAIRING_ERROR_FORBIDDEN],
  ["configuration", PAIRING_ERROR_BAD_INFO],
  ["unsupported", PAIRING_ERROR_UNSUPPORTED]
])

const textOf = (value: unknown, field: string): string => {
  const text = Predicate.hasProperty(value, field) ? value[field] : undefined
  return typeof text === "string" ? text : ""
}

/** One Chinese sentence for whatever made a pairing fail. */
export const pairingErrorCopy = (failure: unknown): string => {
  const message = typeof failure === "string" ? failure : textOf(failure, "message")
  const told = MESSAGES.find(([pattern]) => pattern.test(message.toLowerCase()))?.[1]
  if (told !== undefined) return told
  const tag = textOf(failure, "_tag")
  const blocked = tag === "ConnectionBlockedError" ? BLOCKED.get(textOf(failure, "reason")) : undefined
  if (blocked !== undefined) return blocked
  if (tag === "ConnectionTransientError") return PAIRING_ERROR_UNREACHABLE
  return looksLikeChineseCopy(message) ? message : PAIRING_ERROR_GENERIC
}
