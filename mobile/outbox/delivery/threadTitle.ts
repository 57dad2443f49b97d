const LONGEST = 72

/** What a new conversation is called until the agent knows better. */
export const deriveThreadTitleFromPrompt = (prompt: string): string => {
  const title = prompt.replaceAll(/\s+/g, " ").trim()
  if (title === "") return "新会话"
  return title.length <= LONGEST
    ? title
    : `${title
        .slice(0, LONGEST - 3)
        .toWellFormed()
        .trimEnd()}...`
}
