import {
  AI_PATHS,
  ChatRequest,
  DOCUMENT_MIME_TYPES,
  DocumentRequest,
  LawRequest,
  REQUEST_ID_HEADER,
  WebSearchRequest
} from "@quarnix/contracts/ai/aiService"
import * as Data from "effect/Data"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Stream from "effect/Stream"
import { AccountRefusal } from "../account/accountRefusal.ts"
import type { Accounts } from "../account/accounts.ts"
import { signedInRoutes, type SignedInRequest } from "../account/signedInRoutes.ts"
import { titleFrom } from "../computers/agent/titleFrom.ts"
import { makeDocument } from "../computers/exports/makeDocument.ts"
import type { RecentRequests } from "../console/recentRequests.ts"
import { FaultSwitches, NO_SERVICE_FAULTS } from "../faults.ts"
import type { Service } from "../http/service.ts"
import type { Answer } from "./answer.ts"
import { answerTo } from "./answers.ts"
import { chatStream } from "./chatStream.ts"
import { askedIn } from "./conversation.ts"
import { askLibrary, searchWeb } from "./library.ts"
import { MODELS } from "./models.ts"
import { recognize } from "./recognition.ts"

const FREE = "no-billing"
const NO_CREDIT = "no-credit"
const NO_MODELS = "no-models"

/** As fast as one reads. */
const PACE_MS = 25

const QUOTE = { unit: "microcredit", budget: 50_000, version: 3 }

class AiRefusal extends Data.TaggedError("AiRefusal")<{ readonly status: number; readonly code: string }> {
  get body() {
    return { error: { code: this.code, message: "The request was refused." } }
  }
}

const isForTitle = ({ messages }: ChatRequest) => messages[0]?.content?.includes("拟标题") === true

function* title({ messages }: ChatRequest): Answer {
  const question = /^问题：(.*)/.exec(messages.at(-1)?.content ?? "")?.[1] ?? ""
  yield { do: "say", text: `《${titleFrom(question)}》` }
}

/** The AI service, with models that answer by the words in a question. `requests` keeps what they were asked. */
export const aiService = (
  accounts: Accounts,
  { paceMs = PACE_MS, requests }: { readonly paceMs?: number; readonly requests?: RecentRequests } = {}
): Service => {
  const faults = new FaultSwitches(NO_SERVICE_FAULTS)
  const served = new Set<string>()

  const route = signedInRoutes(accounts)

  /** Whatever costs credit is done once for each request id. A second request with the same id is refused. */
  const once = ({ headers }: SignedInRequest) => {
    const requestId = headers[REQUEST_ID_HEADER] ?? ""
    if (requestId === "") throw new AiRefusal({ status: 400, code: "request_id_missing" })
    if (served.has(requestId)) throw new AiRefusal({ status: 409, code: "request_already_processed" })
    served.add(requestId)
  }

  const chat = (asked: SignedInRequest) => {
    const request = asked.read(ChatRequest)
    once(asked)
    const isPaid = request.credit_budget === QUOTE.budget && request.credit_price_version === QUOTE.version
    if (!isPaid && !faults.isOn(FREE)) throw new AiRefusal({ status: 409, code: "credit_quote_missing" })
    if (!isForTitle(request)) {
      requests?.keepInput(AI_PATHS.chat, { requestId: asked.headers[REQUEST_ID_HEADER], ...request })
    }
    const answer = isForTitle(request) ? title(request) : answerTo(askedIn(request))
    const stream = Stream.fromAsyncIterable(chatStream(answer, paceMs), (error) => error)
    return HttpServerResponse.stream(stream, { contentType: "text/event-stream" })
  }

  const exportDocument = async (asked: SignedInRequest) => {
    const wish = asked.read(DocumentRequest)
    const name = encodeURIComponent(`${wish.title}.${wish.format}`)
    return HttpServerResponse.uint8Array(await makeDocument(wish), {
      contentType: DOCUMENT_MIME_TYPES[wish.format],
      headers: { "content-disposition": `attachment; filename*=UTF-8''${name}` }
    })
  }

  return {
    name: "AI 服务",
    faults,
    switches: { [FREE]: "不计积分", [NO_CREDIT]: "额度用完", [NO_MODELS]: "没有可用的模型" },
    routes: [
      route("GET", AI_PATHS.models, () => ({ data: faults.isOn(NO_MODELS) ? [] : MODELS })),
      route("POST", AI_PATHS.quote, (asked) => {
        asked.read(ChatRequest)
        if (faults.isOn(FREE)) throw new AiRefusal({ status: 404, code: "not_found" })
        if (faults.isOn(NO_CREDIT)) throw new AiRefusal({ status: 402, code: "quota_exhausted" })
        return QUOTE
      }),
      route("POST", AI_PATHS.chat, chat),
      route("POST", AI_PATHS.webSearch, (asked) => {
        const request = asked.read(WebSearchRequest)
        once(asked)
        return searchWeb(request)
      }),
      route("POST", AI_PATHS.law, (asked) => {
        const request = asked.read(LawRequest)
        once(asked)
        return { result: askLibrary(request) }
      }),
      route("POST", AI_PATHS.recognition, async ({ body, headers }) => {
        const sent = new Response(body, { headers: { "content-type": headers["content-type"] ?? "" } })
        const form = await sent.formData()
        const [file] = form.getAll("file")
        if (!(file instanceof File)) throw new AccountRefusal({ code: "request_invalid" })
        return recognize(file)
      }),
      route("POST", AI_PATHS.export, exportDocument)
    ]
  }
}
