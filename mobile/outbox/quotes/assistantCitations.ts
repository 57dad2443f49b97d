import { AssistantCitation } from "@quarnix/contracts/orchestration/assistantCitation"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { withReplacements } from "../../theme/text/readableText"

// A message that quotes an answer has a link in it that holds the whole quotation. Nobody should ever see that link.

export const QUOTE_HREF_PREFIX = "orvel-citation://v1/"
const LONGEST_HREF = 160_000
const QUOTE_LINK = /\[Assistant quote\]\((orvel-citation:\/\/v1\/[^\s)]+)\)/g

const FIELDS = ["text", "start", "end", "prefix", "suffix"] as const

const decodeCitation = Schema.decodeUnknownOption(AssistantCitation)

/** Decodes part of a link. Null if its bytes are no valid text. */
const decoded = (part: string): string | null => {
  try {
    return decodeURIComponent(part)
  } catch {
    return null
  }
}

const offset = (digits: string | null | undefined) =>
  /^\d{1,16}$/.test(digits ?? "") ? Number(digits) : null

/** The quotation in a link. Null for any other link. */
export const parseAssistantCitationHref = (href: string): AssistantCitation | null => {
  if (!href.startsWith(QUOTE_HREF_PREFIX) || href.length > LONGEST_HREF || href.includes("#")) return null
  const [path = "", query = "", ...rest] = href.slice(QUOTE_HREF_PREFIX.length).split("?")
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

/** A quotation, and the link in the text that holds it. */
interface AssistantCitationMatch {
  readonly citation: AssistantCitation
  readonly source: string
  readonly start: number
  /** Just past the link. */
  readonly end: number
}

export const collectAssistantCitations = (text: string): ReadonlyArray<AssistantCitationMatch> =>
  [...text.matchAll(QUOTE_LINK)].flatMap(({ 0: source, 1: href = "", index }) => {
    const citation = parseAssistantCitationHref(href)
    return citation === null ? [] : [{ citation, source, start: index, end: index + source.length }]
  })

/** The text with something else in place of its quotations. */
export const withCitations = (text: string, write: (match: AssistantCitationMatch) => string): string =>
  withReplacements(
    text,
    collectAssistantCitations(text).map((match) => ({ ...match, text: write(match) }))
  )

const asMarkdown = (text: string): string =>
  text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replace(/[\\`*_[\]{}()#+.!|~-]/g, "\\$&")

/** Replaces the links by the quotations that they hold. `write` escapes the quoted text, by default for markdown. */
export const renderAssistantCitationsAsText = (text: string, write = asMarkdown): string =>
  withCitations(text, ({ citation: { comment, text: quoted } }) => {
    const lines = write(quoted).split("\n")
    const quotation = `\n\n> 引自助手的回答：\n${lines.map((line) => `> ${line}`).join("\n")}\n\n`
    return comment === undefined ? quotation : `${quotation}批注：${write(comment)}\n\n`
  })

/** The text with only the quoted words in place of its quotations. For a title, which has no room for more. */
export const assistantCitationsToPlainText = (text: string): string =>
  withCitations(text, ({ citation: { comment, text: quoted } }) =>
    comment === undefined ? quoted : `${quoted}\n批注：${comment}`
  )
