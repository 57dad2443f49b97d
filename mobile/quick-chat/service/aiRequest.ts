import { REQUEST_ID_HEADER } from "@quarnix/contracts/ai/aiService"
import { ACCOUNT_SERVICE_ORIGIN } from "../../account/accountClient"
import { getDeviceToken } from "../../account/accountSession"
import { QuickChatApiError, UNAVAILABLE } from "./quickChatApiError"

export const tokenOrSignIn = (): string => {
  const token = getDeviceToken()
  if (token === null) throw new QuickChatApiError("请先登录")
  return token
}

export interface AiRequest {
  readonly path: string
  readonly token: string
  /** The body of a POST request. Without one, a GET request is sent. */
  readonly body?: object
  readonly requestId?: string
  readonly signal?: AbortSignal | undefined
}

/** Texts that were cut, or answers that were stopped, may end in half a character. Services refuse a request with one. */
const wholeCharacters = (_: string, value: unknown) =>
  typeof value === "string" ? value.toWellFormed() : value

/**
 * Whether the service answered with a redirect. None is followed, because the token would be sent along. A browser reports it as
 * status 0.
 */
const isRedirect = ({ status }: Response) => status === 0 || [301, 302, 303, 307, 308].includes(status)

export const askAiService = async (
  { body, path, requestId, signal, token }: AiRequest,
  redirected = UNAVAILABLE
): Promise<Response> => {
  const response = await fetch(ACCOUNT_SERVICE_ORIGIN + path, {
    method: body === undefined ? "GET" : "POST",
    headers: {
      authorization: `Bearer ${token}`,
      "content-type": "application/json",
      ...(requestId !== undefined && { [REQUEST_ID_HEADER]: requestId })
    },
    redirect: "manual",
    ...(signal && { signal }),
    ...(body !== undefined && { body: JSON.stringify(body, wholeCharacters) })
  })
  if (isRedirect(response)) throw new QuickChatApiError(redirected, { status: response.status })
  return response
}
