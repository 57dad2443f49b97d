const QUICK_ANSWER_SNIPPET_MAX_CHARS = 40

/** The beginning of an answer on one line; null where there is none. */
export const extractQuickAnswerSnippet = (
  text: string | null | undefined,
  limit = QUICK_ANSWER_SNIPPET_MAX_CHARS
): string | null => {
  const line = (text ?? "").replace(/\s+/g, " ").trim()
  const characters = Array.from(line)
  if (characters.length > limit) return `${characters.slice(0, limit).join("")}…`
  return line === "" ? null : line
}
