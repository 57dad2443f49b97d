import { plainLine } from "../text/plainLine"

/** What is already known of a conversation that opens. It is passed along, and drawn before all else is loaded. */
export interface ShownFirst {
  readonly title: string
  /** The question with which the conversation begins, as it reads in its bubble. */
  readonly said: string
}

export const shownFirst = (title: string, question: string): ShownFirst => ({
  title,
  said: question.trim().split("\n").map(plainLine).join("\n")
})
