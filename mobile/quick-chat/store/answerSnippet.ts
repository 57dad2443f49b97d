const QUICK_ANSWER_SNIPPET_MAX_CHARS = 40

/** Cards and code; what follows a fence that is not closed belongs to it. */
const FENCED = /^[ \t]*```[^]*?(?:^[ \t]*```[ \t]*$|$(?![^]))/gm
const LINK = /!?\[([^\]]*)\]\([^)]*\)/g
const SIGNS = /^[ \t]*(?:(?:#{1,6}|>|[-*+])[ \t]+)+|\*\*|~~|`/gm

/** The beginning of an answer on one line, as it reads when it is set; null where there is none. */
export const extractQuickAnswerSnippet = (answer: string | null): string | null => {
  const words = (answer ?? "").replace(FENCED, "").replace(LINK, "$1").replace(SIGNS, "")
  const line = words.replace(/\s+/g, " ").trim()
  const characters = Array.from(line)
  if (characters.length <= QUICK_ANSWER_SNIPPET_MAX_CHARS) return line || null
  return `${characters.slice(0, QUICK_ANSWER_SNIPPET_MAX_CHARS).join("")}…`
}
