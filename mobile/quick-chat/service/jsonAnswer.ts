import { type AiRequest, askAiService, tokenOrSignIn } from "./aiRequest"
import { quickChatResponseError } from "./quickChatApiError"
import { withinTime } from "./withinTime"

/** Sends a request whose answer is a single JSON value, not a stream. */
export const jsonAnswer = (
  { signal, ...request }: Omit<AiRequest, "token">,
  limitMs = 30_000
): Promise<unknown> =>
  withinTime(
    { limitMs, signal, tooLate: "请求超时，请稍后重试。", otherwise: "没能连上服务，检查一下网络后重试。" },
    async (ending) => {
      const token = tokenOrSignIn()
      const response = await askAiService({ ...request, token, signal: ending })
      if (!response.ok) throw await quickChatResponseError(response, token)
      return response.json()
    }
  )
