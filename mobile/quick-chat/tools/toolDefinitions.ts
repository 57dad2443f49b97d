import type { QuickToolDefinition } from "@quarnix/contracts/ai/aiService"
import type { QuickChatModel } from "../service/listModels"

const tool = (
  name: string,
  description: string,
  properties: Readonly<Record<string, object>>,
  required: ReadonlyArray<string>
): QuickToolDefinition => ({
  type: "function",
  function: {
    name,
    description,
    parameters: { type: "object", properties, required, additionalProperties: false }
  }
})

const query = { type: "string", minLength: 2, maxLength: 500 }
const upToTen = { type: "integer", minimum: 1, maximum: 10 }

const NOTHING_SENSITIVE = "检索词不得包含身份证号、手机号、银行卡号、邮箱或案号。"

/** What a model may look up by itself. */
export const QUICK_CHAT_TOOLS: ReadonlyArray<QuickToolDefinition> = [
  tool(
    "web_search",
    `联网搜索近期动态、公开信息和裁判线索。涉及近期事项时主动使用；法条原文请用法条工具。${NOTHING_SENSITIVE}`,
    { query, count: upToTen },
    ["query"]
  ),
  tool(
    "law_search_article",
    `用自然语言检索法条和案例，适合不知道条号的时候。返回的是候选资料，不是结论。${NOTHING_SENSITIVE}`,
    { query, limit: upToTen },
    ["query"]
  ),
  tool(
    "law_get_article",
    "按法规名称和条号取一条法条的全文。条号用阿拉伯数字，如 39；有“之一”这类后缀的写在 suffix 里。已知法规和条号时优先使用，并自行核对结果是否现行有效。",
    {
      title: { type: "string", minLength: 1, maxLength: 120 },
      article: { type: "integer", minimum: 1, maximum: 9999 },
      suffix: { type: "string", pattern: "^之[一二三四五六七八九十百千零\\d]+$" }
    },
    ["title", "article"]
  )
]

export const quickChatToolsForModel = ({
  supportsTools
}: QuickChatModel): ReadonlyArray<QuickToolDefinition> | undefined =>
  supportsTools ? QUICK_CHAT_TOOLS : undefined
