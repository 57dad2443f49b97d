import { withoutForbiddenSigns } from "../../platform/storage/files/forbiddenSigns"
import { plainLine } from "../../theme/text/plainLine"

const QUICK_EXPORT_FALLBACK_TITLE = "快速问答文书"

/** The name of a conversation that has no title yet. */
const UNTITLED = "新快速问答"

const LONGEST_TITLE = 80

const BLOCK_MARKS = /^\s{0,3}(?:#{1,6}\s+|>\s?|[-*+]\s+|\d+[.)]\s+)+/

/** A title without markup, and without characters that file names can't have. */
const plainTitle = (text: string): string => {
  const plain = withoutForbiddenSigns(plainLine(text.replace(BLOCK_MARKS, "")))
    .replace(/ +/g, " ")
    .trim()
  return Array.from(plain).slice(0, LONGEST_TITLE).join("").trim()
}

const headingsOf = (markdown: string): ReadonlyArray<string> => {
  let isCode = false
  return markdown.split(/\r?\n/).flatMap((line) => {
    const text = line.trim()
    const isFence = text.startsWith("```") || text.startsWith("~~~")
    if (isFence) isCode = !isCode
    const heading = isFence || isCode ? undefined : /^#\s+(.*?)[\s#]*$/.exec(text)?.[1]
    return heading === undefined ? [] : [heading]
  })
}

/** The document's first heading of the first level, as in "# 起诉状", or else the conversation's title. */
export const deriveDocumentTitle = (markdown: string, conversationTitle = ""): string =>
  [...headingsOf(markdown), conversationTitle === UNTITLED ? "" : conversationTitle]
    .map(plainTitle)
    .find((title) => title !== "") ?? QUICK_EXPORT_FALLBACK_TITLE
