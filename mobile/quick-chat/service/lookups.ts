import { AI_PATHS, type LawRequest, type WebSearchRequest } from "@quarnix/contracts/ai/aiService"
import * as Predicate from "effect/Predicate"
import { uuidv4 } from "../../persistence/identifiers"
import { jsonAnswer } from "./jsonAnswer"
import { QuickChatApiError } from "./quickChatApiError"

// Searches that the service runs for a model. Their results are passed on unchanged.

const WEB_SEARCH_LIMIT_MS = 15_000

export const webSearch = (
  body: WebSearchRequest,
  signal?: AbortSignal,
  requestId = uuidv4()
): Promise<unknown> => jsonAnswer({ path: AI_PATHS.webSearch, body, signal, requestId }, WEB_SEARCH_LIMIT_MS)

export const lawCall = async (
  body: LawRequest,
  signal?: AbortSignal,
  requestId = uuidv4()
): Promise<object | string> => {
  const answer = await jsonAnswer({ path: AI_PATHS.law, body, signal, requestId })
  const result = Predicate.hasProperty(answer, "result") ? answer.result : undefined
  if (typeof result === "string" || (typeof result === "object" && result !== null)) return result
  throw new QuickChatApiError("法条检索响应格式无效")
}
