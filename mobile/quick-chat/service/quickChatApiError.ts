import * as Predicate from "effect/Predicate"
import { notifyAccountAuthFailure } from "../../account/accountClient"
import { accountServiceErrorMessage, isAccountAuthFailure } from "../../account/accountErrors"

export interface Refusal {
  /** The HTTP status. Absent if the refusal came within a stream that had begun well. */
  readonly status?: number | undefined
  /** The service's error code. */
  readonly code?: string | undefined
}

/** Whatever goes wrong with the AI service, in one sentence for the user. */
export class QuickChatApiError extends Error {
  override readonly name = "QuickChatApiError"
  readonly status: number | undefined
  readonly code: string | undefined

  constructor(message: string, { code, status }: Refusal = {}) {
    super(message)
    this.status = status
    this.code = code
  }
}

export const UNAVAILABLE = "服务暂时不可用，过一会儿再试。"
const NO_CREDIT = "额度不足，请到设置里充值或联系管理员"

const MESSAGES: Readonly<Record<number, string>> = {
  402: NO_CREDIT,
  403: "账号无权使用此服务。",
  409: "请求存在冲突，请稍后查看结果，勿重复提交。",
  413: "内容过大，请减少内容后重试。",
  429: "请求过于频繁，请稍后再试。"
}

const messageFor = ({ code, status }: Refusal): string => {
  const known = accountServiceErrorMessage(code)
  if (known !== undefined) return known
  if (code === "quota_exhausted") return NO_CREDIT
  if (status === undefined || status === 401 || status >= 500) return UNAVAILABLE
  return MESSAGES[status] ?? "请求失败，请稍后重试。"
}

/** The status that fits a refusal within a stream, which has none of its own. */
const statusFor = (code: string | undefined): number | undefined => {
  if (code === "quota_exhausted") return 402
  if (!isAccountAuthFailure(code)) return undefined
  return code === "user_blocked" ? 403 : 401
}

/** The error for a refusal. One that says that the sign-in is over also ends it on this phone. */
export const refusedBecause = ({ code, status }: Refusal, token: string): QuickChatApiError => {
  const error = new QuickChatApiError(messageFor({ code, status }), {
    code,
    status: status ?? statusFor(code)
  })
  if (isAccountAuthFailure(code)) notifyAccountAuthFailure(error.message, token)
  return error
}

/**
 * The error code in the body of a refusal. None if the body comes from another server on the way, such as a proxy's error page.
 */
export const refusalCodeIn = (body: string): string | undefined => {
  try {
    const answer: unknown = JSON.parse(body)
    const error = Predicate.hasProperty(answer, "error") ? answer.error : undefined
    return Predicate.hasProperty(error, "code") && typeof error.code === "string" ? error.code : undefined
  } catch {
    return undefined
  }
}

/** The error for an unsuccessful response. `token` is the one that the request was sent with. */
export const quickChatResponseError = async (
  response: Pick<Response, "status" | "text">,
  token: string
): Promise<QuickChatApiError> => {
  const body = await response.text().catch(() => "")
  return refusedBecause({ status: response.status, code: refusalCodeIn(body) }, token)
}
