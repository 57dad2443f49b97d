import { cutText } from "../../theme/text/cutText"
import { plainLine } from "../../theme/text/plainLine"
import { assistantCitationsToPlainText } from "../quotes/assistantCitations"

const LONGEST = 72

/** The title of a new conversation until the agent has written one. */
export const deriveThreadTitleFromPrompt = (prompt: string): string => {
  const words = assistantCitationsToPlainText(prompt)
  const title = plainLine(words) || words.replaceAll(/\s+/g, " ").trim()
  if (title === "") return "新会话"
  return title.length <= LONGEST ? title : `${cutText(title, LONGEST - 3).trimEnd()}...`
}
