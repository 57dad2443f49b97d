import * as Data from "effect/Data"

/** The account client's own names for its requests; a few refusals read differently from one to the next. */
export type AccountOperation =
  | "requestCode"
  | "verify"
  | "password"
  | "reset"
  | "exchange"
  | "logout"
  | "devices"
  | "profile"

export class AccountServiceError extends Data.TaggedError("AccountServiceError")<{
  /** The service's own code, or "timeout", "network_error", "invalid_response", or "http_" and the status. */
  readonly code: string
  /** Status of the answer; 0 when none came. */
  readonly status: number
  /** One sentence for the user. */
  readonly message: string
  /** Whole seconds until another attempt is allowed, at least 1. */
  readonly retryAfter?: number
  /** Never the request or the answer: either may hold a password or a token. */
  readonly cause?: unknown
}> {}

const SESSION_EXPIRED = "登录已过期，请重新登录。"
const ALREADY_PROCESSED = "该请求已处理，请查看原结果，勿重复提交。"
export const NO_NETWORK = "网络连接失败，请检查网络"

/** Messages for the error codes that all services of the account share, among them the AI service and the mailbox. */
const SHARED_MESSAGES: ReadonlyMap<string, string> = new Map([
  ["token_expired", SESSION_EXPIRED],
  ["token_invalid", SESSION_EXPIRED],
  ["user_blocked", "当前账号不可用"],
  ["request_already_processed", ALREADY_PROCESSED],
  ["service_request_already_processed", ALREADY_PROCESSED],
  ["model_request_already_processed", ALREADY_PROCESSED],
  ["request_identity_conflict", "请求标识冲突，请勿重复提交。"],
  ["metering_review_required", "该请求正在核算，请稍后查看结果，勿重复提交。"],
  ["model_input_limit_unconfigured", "模型输入限制尚未配置，请联系管理员。"],
  ["phone_ownership_conflict", "手机号归属存在冲突，请联系管理员核实。"],
  ["metering_concurrency_limit", "当前请求较多，请稍后再试。"],
  ["account_full", "账号信箱容量已满，请稍后再同步。"],
  ["payload_too_large", "内容过大，请减少内容后重试。"]
])

const SIGN_IN_MESSAGES: ReadonlyMap<string, string> = new Map([
  ["phone_invalid", "请输入正确的手机号"],
  ["rate_limited", "操作太频繁，请稍后再试"],
  ["invite_required", "邀请码无效"],
  ["invite_invalid", "邀请码无效"],
  ["invite_expired", "邀请码已过期"],
  ["invite_exhausted", "邀请码已用完"],
  ["code_invalid", "验证码不对"],
  ["code_expired", "验证码已过期，请重新获取"],
  ["credentials_invalid", "手机号或密码错误"],
  ["password_invalid", "密码长度需为 8–64 位"],
  ["device_invalid", "设备信息无效，请更新梧岚"],
  ["account_not_found", "这个号码还没注册"],
  ["sms_busy", "验证码发送失败，请稍后再试"],
  ["sms_unavailable", "验证码发送失败，请稍后再试"],
  ["network_error", NO_NETWORK],
  ["timeout", NO_NETWORK]
])

export const accountServiceErrorMessage = (code: string | undefined): string | undefined =>
  code === undefined ? undefined : SHARED_MESSAGES.get(code)

/** Whether the service no longer takes the token, whatever status it said so with. */
export const isAccountAuthFailure = (code: string | undefined): boolean =>
  code === "token_invalid" || code === "token_expired" || code === "user_blocked"

export const fallbackMessage = (operation: AccountOperation): string =>
  operation === "exchange" ? "登录失败，请稍后再试" : "请求失败，请稍后再试"

const messageFor = (
  operation: AccountOperation,
  status: number,
  code: string,
  retryAfter: number | undefined
): string => {
  // A service without password login answers 404 here, with any code. So this comes before the codes.
  if (status === 404 && (operation === "password" || operation === "reset"))
    return "密码登录暂不可用，请先用验证码登录"
  if (code === "rate_limited" && retryAfter !== undefined) return `操作太频繁，请 ${retryAfter} 秒后再试`
  return (
    accountServiceErrorMessage(code) ??
    SIGN_IN_MESSAGES.get(code) ??
    (status === 401 ? SESSION_EXPIRED : fallbackMessage(operation))
  )
}

const member = (value: unknown, key: string): unknown =>
  typeof value === "object" && value !== null ? (value as Record<string, unknown>)[key] : undefined

/** `body` is null when the answer was no JSON. */
export const errorFromResponse = (
  operation: AccountOperation,
  status: number,
  body: unknown
): AccountServiceError => {
  const error = member(body, "error")
  const givenCode = member(error, "code")
  const code = typeof givenCode === "string" ? givenCode : `http_${status}`
  const seconds = member(error, "retryAfter")
  const retryAfter = Number.isFinite(seconds) ? Math.max(1, Math.ceil(seconds as number)) : undefined
  return new AccountServiceError({
    code,
    status,
    message: messageFor(operation, status, code, retryAfter),
    ...(retryAfter !== undefined && { retryAfter })
  })
}
