import type {
  VeskoraAssistantMessage,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { cutText } from "../../theme/text/cutText"
import { localDateKey } from "../../theme/time/calendarDate"
import { stewardBlocks } from "../messages/blocksInText"
import { splitStewardRichBlocks, summarizeStewardBriefs } from "../messages/stewardBlocks"
import { parseAssistantTime } from "../rules/assistantTime"

/** Whether the steward is still writing this message. */
export const isGrowing = (
  message: VeskoraAssistantMessage,
  { conversationStatus, messages }: VeskoraAssistantSnapshot
): boolean => conversationStatus === "running" && message === messages?.at(-1)

/**
 * Whether a message has anything to show. An answer may be empty, hold only notes for the computer, or begin with an unfinished
 * block.
 */
export const saysSomething = (
  message: VeskoraAssistantMessage,
  snapshot: VeskoraAssistantSnapshot
): boolean => {
  const { content, handoffResult, patrol, role, routineFinding } = message
  if (role === "user" || patrol || routineFinding || handoffResult) return true
  // A text that begins with a letter always has something to show. Any other has to be parsed first.
  if (/^\s*\p{L}/u.test(content)) return true
  return splitStewardRichBlocks(content, { isGrowing: isGrowing(message, snapshot) }).length > 0
}

// A long answer is shortened once something follows it. All of it can be had again with one press.

const STEWARD_MESSAGE_CLOCK_GAP_MS = 3_600_000

/** Whether the time stands above a message: after a pause, and on another day. */
export const shouldShowMessageClock = (
  prev: VeskoraAssistantMessage | undefined,
  message: VeskoraAssistantMessage
): boolean => {
  if (message.patrol) return false
  if (prev === undefined) return true
  // A patrol is marked with its own time.
  if (prev.patrol) return false
  const [before, now] = [parseAssistantTime(prev.createdAt), parseAssistantTime(message.createdAt)]
  if (before === null || now === null) return false
  return (
    now.getTime() - before.getTime() >= STEWARD_MESSAGE_CLOCK_GAP_MS ||
    localDateKey(before) !== localDateKey(now)
  )
}

const BOLD = "**"

/** Removes the `case_hint` blocks, which are notes for the computer. */
const withoutCaseHints = (text: string): string => {
  const hints = stewardBlocks(text).filter(({ kind }) => kind === "case_hint")
  if (hints.length === 0) return text
  const ends = [0, ...hints.map(({ end }) => end)]
  return ends
    .map((from, place) => text.slice(from, hints[place]?.start))
    .join("")
    .trim()
}

/** A cut may have left a bold run open. */
const balancedBold = (text: string): string => {
  if (text.split(BOLD).length % 2 === 1) return text
  const last = text.lastIndexOf(BOLD)
  return text.slice(0, last) + text.slice(last + BOLD.length)
}

/** Cuts a text after the punctuation mark at `place`, and after the "**" that may follow the mark. */
const cutAfter = (text: string, place: number): string =>
  text.slice(0, place + 1 + (text.startsWith(BOLD, place + 1) ? BOLD.length : 0))

const PREVIEW_LENGTH = 140
/** A sentence that ends before this says too little by itself. */
const SHORTEST_PREVIEW = 28
const SHORTEST_CLAUSE = 36
const SHORTEST_LEAD_IN = 12

const TRAILING_MARKS = /[。；，、：:;.!?]+$/
const LEADING_ON = /[：:，,、；;\s]+$/

const lastIndexOfAny = (text: string, marks: string): number =>
  Math.max(...[...marks].map((mark) => text.lastIndexOf(mark)))

/** The beginning of a text, up to where it can be broken off. */
export const previewPatrolMarkdown = (text: string): string => {
  const whole = withoutCaseHints(text)
  const blockAt = stewardBlocks(whole)[0]?.start ?? -1
  if (blockAt === 0) {
    const { firstTitle, itemCount } = summarizeStewardBriefs(whole)
    return itemCount > 0 ? `${firstTitle ?? "事项清单"}（共 ${itemCount} 项）` : "已整理要点，点击展开查看。"
  }
  const goesOn = blockAt > 0
  const head = goesOn ? whole.slice(0, blockAt).trimEnd() : whole
  if (head.length <= PREVIEW_LENGTH) {
    const short = balancedBold(head.replace(LEADING_ON, ""))
    return goesOn && short !== "" ? `${short.replace(TRAILING_MARKS, "")}…` : short
  }
  const window = cutText(head, PREVIEW_LENGTH)
  const sentence = lastIndexOfAny(window, "。！？")
  if (sentence >= SHORTEST_PREVIEW) {
    return balancedBold(cutAfter(head, sentence)).trimEnd() + (goesOn ? "…" : "")
  }
  const clause = lastIndexOfAny(window, "\n；，")
  const cut = clause >= SHORTEST_CLAUSE ? window.slice(0, clause) : window
  return `${balancedBold(cut).replace(TRAILING_MARKS, "")}…`
}

/** The briefs of an answer, with the first sentence that leads to them. */
export const compactBriefMessage = (text: string): string => {
  const whole = withoutCaseHints(text)
  const briefs = stewardBlocks(whole).filter(({ kind }) => kind === "brief" || kind === "finding")
  if (briefs.length === 0) return previewPatrolMarkdown(whole)
  const leadIn = whole.slice(0, briefs[0]!.start).trim()
  const end = leadIn.search(/[。！？\n]/)
  const isCut = end >= SHORTEST_LEAD_IN && end < leadIn.length - 1
  const first = balancedBold(isCut ? cutAfter(leadIn, end).trim() : leadIn)
  return [first, ...briefs.map((brief) => whole.slice(brief.start, brief.end).trimEnd())]
    .filter((part) => part !== "")
    .join("\n\n")
}

const LONG_WITH_BRIEFS = 260
const LONG = 480
const BRIEF_ROWS = 3

interface ShownMessageText {
  readonly text: string
  /** How many rows of each brief show. Absent: all. */
  readonly maxBriefItems?: number
  /** What the button below it does. Null where there is none. */
  readonly toggle: "expand" | "collapse" | null
}

/** The part of an answer that is visible, and the button below it. */
export const shownMessageText = (
  content: string,
  { expanded, hasLaterActivity }: { readonly expanded: boolean; readonly hasLaterActivity: boolean }
): ShownMessageText => {
  const all = { text: content, toggle: null }
  if (!hasLaterActivity) return all
  const briefs = splitStewardRichBlocks(content).filter((segment) => segment.kind === "brief")
  const rows = briefs.reduce((count, { items }) => count + items.length, 0)
  const isLong = rows > 0 ? rows > BRIEF_ROWS || content.length > LONG_WITH_BRIEFS : content.length > LONG
  if (!isLong) return all
  if (expanded) return { text: content, toggle: "collapse" }
  if (rows === 0) return { text: previewPatrolMarkdown(content), toggle: "expand" }
  const text = compactBriefMessage(content)
  // A brief that hides rows has a button of its own, which opens all.
  const opensItself = briefs.some(({ items }) => items.length > BRIEF_ROWS)
  const hidesText = text.trim() !== withoutCaseHints(content).trim()
  return { text, maxBriefItems: BRIEF_ROWS, toggle: hidesText && !opensItself ? "expand" : null }
}
