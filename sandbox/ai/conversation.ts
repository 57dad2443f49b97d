import type { ChatRequest } from "@quarnix/contracts/ai/aiService"

/** What a model is asked, read out of the messages of a request. */
export interface Asked {
  readonly question: string
  /** What its calls for this question brought, in their order. */
  readonly found: ReadonlyArray<string>
  /** How often it was told to go on with an answer that was cut off. */
  readonly continuations: number
  readonly mayCall: boolean
}

const isToGoOn = (text: string) => text.startsWith("继续")

export const askedIn = ({ messages, tools = [] }: ChatRequest): Asked => {
  const place = messages.findLastIndex(({ content, role }) => role === "user" && !isToGoOn(content ?? ""))
  const since = messages.slice(place + 1)
  return {
    question: messages[place]?.content ?? "",
    found: since.flatMap(({ content, role }) => (role === "tool" ? [content ?? ""] : [])),
    continuations: since.filter(({ role }) => role === "user").length,
    mayCall: tools.length > 0
  }
}
