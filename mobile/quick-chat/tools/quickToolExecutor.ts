import type { LawRequest } from "@quarnix/contracts/ai/aiService"
import type { QuickTurnStep } from "@quarnix/contracts/ai/quickConversation"
import * as Predicate from "effect/Predicate"
import { lawCall, webSearch } from "../service/lookups"
import { LAW_CALLS_PER_DAY, releaseQuickLawCall, reserveQuickLawCall } from "../store/lawQuota"
import { limitExternalResult } from "./externalResult"
import { formatQuickLawArticle, hasQuickLawArticleText } from "./lawArticle"
import { parseQuickLawBasis } from "./lawBasis"
import { detectQuickOutboundBlockers, outboundBlockMessage } from "./outboundBlockers"
import { boundedNumber, boundedText, invalidInput, resultCount, type ToolInput, toolInput } from "./toolInput"
import { lawArticleStep, lawSearchStep, splitArticle, webStep } from "./toolSteps"

const WEB_SEARCHES_PER_TURN = 6

export interface QuickToolResult {
  /** The result for the model. */
  readonly content: string
  /** The entry in the answer's steps, for the user. */
  readonly step: QuickTurnStep
}

/** Rejects with what the model is to be told. */
export type QuickToolExecutor = (name: string, input: unknown, requestId: string) => Promise<QuickToolResult>

type StepWith = (detail: string) => QuickTurnStep

/** The model and the user are told the same. */
const refused = (reason: string, stepWith: StepWith): QuickToolResult => ({
  content: reason,
  step: stepWith(reason)
})

/** Refuses a text that reveals who a client is. Null if the text is fine. */
const blocked = (text: string, stepWith: StepWith): QuickToolResult | null => {
  const kinds = detectQuickOutboundBlockers(text)
  return kinds.length === 0
    ? null
    : { content: outboundBlockMessage(kinds), step: stepWith("请求未发出，参数含敏感信息") }
}

const foundText = (count: number) => (count > 0 ? `找到 ${count} 条` : "没有结果")

const webPages = (answer: unknown): ReadonlyArray<ToolInput> => {
  const results = Predicate.hasProperty(answer, "results") ? answer.results : undefined
  if (!Array.isArray(results) || !results.every(Predicate.isObject)) throw new Error("联网搜索响应格式无效")
  return results
}

const pageLines = ({ snippet, title, url }: ToolInput, index: number): string =>
  `${index + 1}. ${title ?? "无标题"}\n   ${url ?? ""}\n   ${snippet ?? ""}`

const jsonOf = (result: object | string) => (typeof result === "string" ? result : JSON.stringify(result))

/** How many statutes a search has found, if the result can be counted. */
const foundIn = (result: object | string): string => {
  const list = Predicate.isObject(result)
    ? ["results", "items", "articles", "data"].map((name) => result[name]).find(Array.isArray)
    : result
  return Array.isArray(list) ? foundText(list.length) : "已返回候选资料"
}

/** Looks up what a model wants to know, within the limits of one turn. */
export const createQuickToolExecutor = (signal: AbortSignal): QuickToolExecutor => {
  let webSearches = 0

  const searchWeb = async (input: ToolInput, requestId: string): Promise<QuickToolResult> => {
    const query = boundedText(input, "query", 2, 500)
    const count = resultCount(input["count"])
    const stepWith: StepWith = (detail) => webStep(query, detail)
    const block = blocked(query, stepWith)
    if (block !== null) return block
    if (webSearches >= WEB_SEARCHES_PER_TURN) {
      return refused(
        `本轮联网搜索次数已达上限（最多 ${WEB_SEARCHES_PER_TURN} 次），请基于已有结果回答。`,
        stepWith
      )
    }
    webSearches += 1
    const pages = webPages(await webSearch({ query, count }, signal, requestId))
    const text =
      pages.length === 0
        ? "未搜索到相关结果，可换关键词重试"
        : `共 ${pages.length} 条公开网页结果\n${pages.map(pageLines).join("\n")}`
    return { content: limitExternalResult("web", text), step: stepWith(foundText(pages.length)) }
  }

  /** Looks up statutes. A lookup that fails does not count towards the day's limit. */
  const askLaw = async (
    request: LawRequest,
    requestId: string,
    stepWith: StepWith,
    told: (result: object | string) => QuickToolResult
  ): Promise<QuickToolResult> => {
    const time = new Date()
    if (!(await reserveQuickLawCall(time))) {
      return refused(`今日法条检索次数已用完（最多 ${LAW_CALLS_PER_DAY} 次），明天恢复。`, stepWith)
    }
    const result = await lawCall(request, signal, requestId).catch(async (error: unknown) => {
      await releaseQuickLawCall(time).catch(() => undefined)
      throw error
    })
    return told(result)
  }

  const searchLaw = async (input: ToolInput, requestId: string): Promise<QuickToolResult> => {
    const query = boundedText(input, "query", 2, 500)
    const limit = resultCount(input["limit"])
    const stepWith: StepWith = (detail) => lawSearchStep(query, detail)
    const request: LawRequest = { tool: "search_article", arguments: { query, limit } }
    return (
      blocked(query, stepWith) ??
      askLaw(request, requestId, stepWith, (result) => ({
        content: limitExternalResult("law", jsonOf(result)),
        step: stepWith(foundIn(result))
      }))
    )
  }

  const getArticle = async (input: ToolInput, requestId: string): Promise<QuickToolResult> => {
    const named = boundedText(input, "title", 1, 120)
    const given =
      typeof input["article"] === "number"
        ? String(boundedNumber(input["article"], 9999))
        : boundedText(input, "article", 1, 32)
    const split = splitArticle(given)
    if (split === null) throw invalidInput("article")
    const suffix = input["suffix"] === undefined ? split[1] : boundedText(input, "suffix", 2, 16)
    if (suffix !== "" && splitArticle(`1${suffix}`) === null) throw invalidInput("suffix")
    const basis = parseQuickLawBasis(`${named}第${split[0]}条${suffix}`)
    if (basis === null) throw new Error("工具参数中的法规名称或条号无法识别")
    const { article, title } = basis
    const stepWith: StepWith = (detail) => lawArticleStep(title, String(article), suffix, detail)
    const request: LawRequest = {
      tool: "get_law_item_content",
      arguments: { title, tiao_num: suffix === "" ? article : article + suffix }
    }
    return (
      blocked(`${title}第${article}条${suffix}`, stepWith) ??
      askLaw(request, requestId, stepWith, (result) => {
        const json = jsonOf(result)
        return {
          content: limitExternalResult("law", formatQuickLawArticle(json) ?? json),
          step: stepWith(hasQuickLawArticleText(result) ? "已取到条文" : "没有取到条文")
        }
      })
    )
  }

  const tools: ReadonlyMap<string, typeof searchWeb> = new Map([
    ["web_search", searchWeb],
    ["law_search_article", searchLaw],
    ["law_get_article", getArticle]
  ])

  return async (name, input, requestId) => {
    const tool = tools.get(name)
    if (tool === undefined) throw new Error(`未知工具：${name}`)
    return tool(toolInput(input), requestId)
  }
}
