import * as Schema from "effect/Schema"

// The AI service has the address of the account service, and takes the same sign-in.

export const AI_PATHS = {
  models: "/v1/models",
  quote: "/billing/quote",
  chat: "/v1/chat/completions",
  webSearch: "/v1/search/call",
  law: "/v1/law/call",
  recognition: "/v1/ocr/recognize",
  export: "/v1/documents/export"
} as const

/** The id of a request that may cost credit. The service never carries out two requests with the same id. */
export const REQUEST_ID_HEADER = "x-veskora-request-id"

const ToolCall = Schema.Struct({
  id: Schema.String,
  type: Schema.Literal("function"),
  function: Schema.Struct({
    name: Schema.String,
    /** JSON as the model wrote it. It may be malformed. */
    arguments: Schema.String
  })
})
export type QuickToolCall = typeof ToolCall.Type

const ChatMessage = Schema.Struct({
  role: Schema.Literals(["system", "user", "assistant", "tool"]),
  /** Null where an answer consists of tool calls alone. */
  content: Schema.NullOr(Schema.String),
  /** The model's reasoning before its tool calls. Some models want it back with the results. */
  reasoning_content: Schema.optionalKey(Schema.String),
  tool_calls: Schema.optionalKey(Schema.Array(ToolCall)),
  tool_call_id: Schema.optionalKey(Schema.String)
})
export type QuickChatMessage = typeof ChatMessage.Type

const ToolDefinition = Schema.Struct({
  type: Schema.Literal("function"),
  function: Schema.Struct({
    name: Schema.String,
    description: Schema.String,
    /** A JSON Schema. */
    parameters: Schema.Record(Schema.String, Schema.Unknown)
  })
})
export type QuickToolDefinition = typeof ToolDefinition.Type

const Credit = Schema.Int.check(Schema.isBetween({ minimum: 1, maximum: Number.MAX_SAFE_INTEGER }))

/** The most that an answer may cost, and the version of the prices by which that was calculated. */
export const CreditQuote = Schema.Struct({
  unit: Schema.Literal("microcredit"),
  budget: Credit,
  version: Credit
})
export type CreditQuote = typeof CreditQuote.Type

/** The body of two requests: one for a quote, and then one for the answer, with the quote in the two credit fields. */
export const ChatRequest = Schema.Struct({
  model: Schema.String,
  messages: Schema.Array(ChatMessage),
  stream: Schema.Literal(true),
  max_tokens: Schema.Int,
  tools: Schema.optionalKey(Schema.Array(ToolDefinition)),
  credit_budget: Schema.optionalKey(Credit),
  credit_price_version: Schema.optionalKey(Credit)
})
export type ChatRequest = typeof ChatRequest.Type

export const WebSearchRequest = Schema.Struct({ query: Schema.String, count: Schema.Int })
export type WebSearchRequest = typeof WebSearchRequest.Type

export const LawRequest = Schema.Struct({
  tool: Schema.Literals(["search_article", "get_law_item_content"]),
  arguments: Schema.Record(Schema.String, Schema.Unknown)
})
export type LawRequest = typeof LawRequest.Type

export const DocumentRequest = Schema.Struct({
  title: Schema.String,
  markdown: Schema.String,
  format: Schema.Literals(["docx", "pdf"])
})
export type DocumentRequest = typeof DocumentRequest.Type

export const DOCUMENT_MIME_TYPES: Readonly<Record<DocumentRequest["format"], string>> = {
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
  pdf: "application/pdf"
}
