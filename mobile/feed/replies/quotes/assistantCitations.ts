import { AssistantCitation } from "@quarnix/contracts/orchestration/assistantCitation"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"

// Whoever quotes an answer in a message sends a link that holds the whole quotation. Nobody should ever see that link.

const HREF_PREFIX = "orvel-citation://v1/"
const LONGEST_HREF = 160_000
const QUOTE_LINK = /\[Assistant quote\]\((orvel-citation:\/\/v1\/[^\s)]+)\)/g

const FIELDS = ["text", "start", "end", "prefix", "suffix"] as const

const decodeCitation = Schema.decodeUnknownOption(AssistantCitation)

/** Null where some of the bytes are no text. */
const decoded = (part: string): string | null => {
  try {
    return decodeURIComponent(part)
  } catch {
    return null
  }
}

const offset = (digits: string | null | undefined) =>
  /^\d{1,16}$/.test(digits ?? "") ? Number(digits) : null

/** Null for whatever is no quotation. */
export const parseAssistantCitationHref = (href: string): AssistantCitation | null => {
  if (!href.startsWith(HREF_PREFIX) || href.length > LONGEST_HREF || href.includes("#")) return null
  const [path = "", query = "", ...rest] = href.slice(HREF_PREFIX.length).split("?")
  const ids = path.split("/")
  const pairs = query.split("&").map((pair) => {
    const [name = "", ...value] = pair.split("=")
    return [name, decoded(value.join("=").replaceAll("+", " "))] as const
  })
  const fields = new Map(pairs)
  const expected: ReadonlyArray<string> = fields.has("comment") ? [...FIELDS, "comment"] : FIELDS
  const isWhole =
    rest.length === 0 &&
    ids.length === 3 &&
    pairs.length === expected.length &&
    expected.every((name) => fields.has(name))
  if (!isWhole) return null
  const [environmentId, threadId, messageId] = ids.map(decoded)
  return Option.getOrNull(
    decodeCitation({
      ...Object.fromEntries(fields),
      version: 1,
      environmentId,
      threadId,
      messageId,
      start: offset(fields.get("start")),
      end: offset(fields.get("end"))
    })
  )
}

const asMarkdown = (text: string): string =>
  text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replace(/[\\`*_[\]{}()#+.!|~-]/g, "\\$&")

/** What was quoted stands in the message as a quotation. */
export const renderAssistantCitationsAsText = (text: string): string =>
  text.replace(QUOTE_LINK, (link, href: string) => {
    const citation = parseAssistantCitationHref(href)
    if (citation === null) return link
    const lines = asMarkdown(citation.text).split("\n")
    const quotation = `\n\n> 引自助手的回答：\n${lines.map((line) => `> ${line}`).join("\n")}\n\n`
    return citation.comment === undefined
      ? quotation
      : `${quotation}批注：${asMarkdown(citation.comment)}\n\n`
  })
