import { plainLine } from "../../theme/text/plainLine"

const QUICK_ANSWER_SNIPPET_MAX_CHARS = 40

/** The beginning of an answer on one line, as it reads when it is set; null where there is none. */
export const extractQuickAnswerSnippet = (answer: string | null): string | null => {
  const line = plainLine(answer ?? "")
  const characters = Array.from(line)
  if (characters.length <= QUICK_ANSWER_SNIPPET_MAX_CHARS) return line || null
  return `${characters.slice(0, QUICK_ANSWER_SNIPPET_MAX_CHARS).join("")}…`
}
