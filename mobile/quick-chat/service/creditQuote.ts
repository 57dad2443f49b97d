import { AI_PATHS, type ChatRequest, CreditQuote } from "@quarnix/contracts/ai/aiService"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { type AiRequest, askAiService } from "./aiRequest"
import { QuickChatApiError, refusalCodeIn, refusedBecause } from "./quickChatApiError"

/** How long a service that does not count credit is not asked for a quote again. */
const FREE_MS = 600_000

let isFreeUntil = 0

/** To be called after a refusal: the service may have begun to count credit again, and refuse requests without a quote. */
export const askForQuotesAgain = (): void => void (isFreeUntil = 0)

type Credit = Pick<ChatRequest, "credit_budget" | "credit_price_version">

/** The most that an answer may cost, as the service wants it in the request. Empty if the service does not count credit. */
export const creditFor = async (request: Omit<AiRequest, "path">): Promise<Credit> => {
  if (Date.now() < isFreeUntil) return {}
  const response = await askAiService({ ...request, path: AI_PATHS.quote })
  const { status } = response
  const body = await response.text()
  const code = refusalCodeIn(body)
  if (response.ok) {
    // A refusal may have the status of a success.
    if (code !== undefined) throw refusedBecause({ code }, request.token)
    const quote = Schema.decodeUnknownOption(Schema.fromJsonString(CreditQuote))(body)
    if (Option.isNone(quote)) throw new QuickChatApiError("积分报价格式无效")
    return { credit_budget: quote.value.budget, credit_price_version: quote.value.version }
  }
  if (status !== 404 && !(status === 503 && code === "billing_disabled")) {
    throw refusedBecause({ status, code }, request.token)
  }
  isFreeUntil = Date.now() + FREE_MS
  return {}
}
