import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { flattenVeskoraMarkdown } from "../../../markdown/blocks/flattenReply"
import { renderAssistantCitationsAsText } from "../../../outbox/quotes/assistantCitations"
import { nameCodexArtifactTemplates } from "../directives/artifactTemplates"
import { renderCodexFileCitationsAsMarkdown } from "../directives/fileCitations"
import { nameLinkedFiles } from "./namedFiles"

// What leaves the app reads like a text: cards are written out, quotations stand as such, and nothing tells of folders
// on the user's computer.

export type SharedMessage = Pick<
  OrchestrationMessage,
  "id" | "role" | "streaming" | "text" | "turnId" | "veskora"
>

const asWritten = (quoted: string) => quoted

/** Turns quotations, templates and file citations, which only this app can show, into markdown. */
const inMarkdown = (text: string, quote?: typeof asWritten): string =>
  renderCodexFileCitationsAsMarkdown(nameCodexArtifactTemplates(renderAssistantCitationsAsText(text, quote)))

/** One message as markdown that reads well anywhere. */
export const messageShareText = (text: string): string =>
  nameLinkedFiles(flattenVeskoraMarkdown(inMarkdown(text, asWritten)))
    .replace(/^(?:[ \t\r]*\n)+/, "")
    .trimEnd()

const isFinishedReply = ({ role, streaming }: SharedMessage) => role === "assistant" && !streaming

/** The messages into which the agent has split the answer that this one belongs to; only itself where it did not. */
const answerOf = (
  messages: ReadonlyArray<SharedMessage>,
  message: SharedMessage
): ReadonlyArray<SharedMessage> => {
  if (message.turnId === null) return [message]
  const turn = messages.filter((each) => isFinishedReply(each) && each.turnId === message.turnId)
  if (!turn.some(({ veskora }) => veskora?.segment !== undefined)) return [message]
  return turn
    .map((each, position) => ({ each, place: each.veskora?.segment?.index ?? position }))
    .toSorted((one, other) => one.place - other.place)
    .map(({ each }) => each)
}

const joined = (texts: ReadonlyArray<string>) => texts.filter((text) => text !== "").join("\n\n")

const veskoraTurnShareText = (answer: ReadonlyArray<SharedMessage>): string =>
  joined(answer.map(({ text }) => messageShareText(text)))

interface Entry {
  readonly message?: SharedMessage
}

/** Replies of one turn with nothing between them. They read as one answer, even if the agent does not mark them as one. */
const saidTogether = (feed: ReadonlyArray<Entry>, message: SharedMessage): ReadonlyArray<SharedMessage> => {
  const end = feed.findIndex((entry) => entry.message === message)
  const before = feed.slice(0, end).findLastIndex((entry) => {
    const other = entry.message
    return other === undefined || !isFinishedReply(other) || other.turnId !== message.turnId
  })
  return feed.slice(before + 1, end + 1).flatMap((entry) => entry.message ?? [])
}

/** The whole answer that ends with this message. */
const wholeAnswer = (feed: ReadonlyArray<Entry>, messageId: string): ReadonlyArray<SharedMessage> => {
  const messages = feed.flatMap(({ message }) => message ?? [])
  const message = messages.find(({ id }) => id === messageId)
  if (message === undefined) return []
  const answer = answerOf(messages, message)
  return answer.length > 1 || message.turnId === null ? answer : saidTogether(feed, message)
}

export const answerShareText = (feed: ReadonlyArray<Entry>, messageId: string): string =>
  veskoraTurnShareText(wholeAnswer(feed, messageId))

/** The messages of an answer as markdown for a document, still with the addresses of files and pictures. */
export const answerMarkdown = (feed: ReadonlyArray<Entry>, messageId: string): ReadonlyArray<string> =>
  wholeAnswer(feed, messageId).map(({ text }) => inMarkdown(text))

const NAMES = { user: "我", assistant: "梧岚" }

interface Extent {
  /** True if the first message is the one with which the conversation began. */
  readonly hasBeginning: boolean
  /** True if the messages go up to now, and not only to the phone's last contact with the computer. */
  readonly isUpToDate: boolean
}

/** Says what is missing from the text, because its reader may not have the conversation. */
const missingNote = (
  messages: ReadonlyArray<SharedMessage>,
  { hasBeginning, isUpToDate }: Extent
): string => {
  const missing = [
    ...(hasBeginning ? [] : ["缺少更早的消息"]),
    ...(isUpToDate ? [] : ["电脑未连接，可能缺少最新的消息"]),
    ...(messages.some(({ streaming }) => streaming) ? ["不含还在写的回答"] : [])
  ]
  return missing.length === 0 ? "" : `（注意：${missing.join("；")}。）`
}

/** A conversation, as one would read it out. It begins with what is missing. Empty when nothing has been said. */
export const formatThreadShareText = (messages: ReadonlyArray<SharedMessage>, extent: Extent): string => {
  const finished = messages.filter(({ streaming }) => !streaming)
  const conversation = joined(
    finished.map((message) => {
      const { role, text } = message
      if (role === "system") return ""
      // The parts of an answer stand together where its last one stands.
      const parts = role === "assistant" ? answerOf(finished, message) : [message]
      const last = finished.findLast((each) => parts.includes(each))
      const said =
        last === message ? (role === "user" ? messageShareText(text) : veskoraTurnShareText(parts)) : ""
      return said === "" ? "" : `${NAMES[role]}：${said}`
    })
  )
  return conversation && joined([missingNote(messages, extent), conversation])
}
