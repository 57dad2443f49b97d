import type { QuickTurnStep } from "@quarnix/contracts/ai/quickConversation"
import { fieldsOf, type JsonObject } from "@quarnix/shared/jsonFields"
import { NUMERALS } from "./lawBasis"

/** What a step says while its answer is awaited. The feed tells by it that the step is under way. */
export const STEP_UNDER_WAY = "正在查询"
export const STEP_FAILED = "查询失败"

const quickToolStep = (
  kind: QuickTurnStep["kind"],
  title: string,
  detail: string = STEP_UNDER_WAY
): QuickTurnStep => ({ kind, title, detail })

export const webStep = (query: string, detail?: string) =>
  quickToolStep("web_search", `搜索：${query}`, detail)

export const lawSearchStep = (query: string, detail?: string) =>
  quickToolStep("law_search", `检索法条：${query}`, detail)

export const lawArticleStep = (title: string, article: string, suffix: string, detail?: string) =>
  quickToolStep("law_article", `查法条：${title} 第${article}条${suffix}`, detail)

/** An article as models write it, such as "三十九之一". */
const ARTICLE = new RegExp(`^(\\d+|[${NUMERALS}]+)(之(?:\\d+|[${NUMERALS}]+))?$`)

/** The article's number and its suffix, such as "之一". Null if the text is no article. */
export const splitArticle = (text: string): readonly [article: string, suffix: string] | null => {
  const [, article, suffix = ""] = ARTICLE.exec(text) ?? []
  return article === undefined ? null : [article, suffix]
}

const inputIn = (json: string): JsonObject => {
  try {
    const input: unknown = JSON.parse(json)
    return fieldsOf(input)
  } catch {
    return {}
  }
}

const textOr = (value: unknown, otherwise: string) => (typeof value === "string" ? value : otherwise)

/** What is shown as soon as a model calls, before anybody has looked at what it wrote. */
export const quickToolStartedStep = (name: string, json: string): QuickTurnStep => {
  const input = inputIn(json)
  if (name === "web_search") return webStep(textOr(input["query"], ""))
  if (name === "law_search_article") return lawSearchStep(textOr(input["query"], ""))
  if (name !== "law_get_article") return quickToolStep("other", `工具执行：${name || "未知工具"}`)
  const { article: given, suffix: givenSuffix, title } = input
  const text = typeof given === "number" ? String(given) : textOr(given, "")
  const [article, suffix] = splitArticle(text) ?? [text, ""]
  return lawArticleStep(textOr(title, "法条"), article, textOr(givenSuffix, "") || suffix)
}
