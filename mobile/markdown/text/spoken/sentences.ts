import type { GrowingMarkdown } from "../parse/growingMarkdown"
import { spokenWords } from "./spokenWords"

/** A sentence is over with its mark, or with its line. */
const END = /[。！？；!?;](?=[^。！？；!?;])|\n/g

/** How far a growing text has been read out. */
export interface Spoken {
  /** Up to where the text has been looked at. */
  readonly end: number
  /** How many of its blocks have been said and will not change. */
  readonly done: number
  /** What has been said of the words in the other blocks. */
  readonly said: string
}

const FROM_THE_BEGINNING: Spoken = { end: 0, done: 0, said: "" }

/**
 * Where the words begin that are still to be said. The last line is said again if it has changed: "- 已付 2" is a list item
 * until "= 7" below it makes it part of a sum.
 */
const endOfSaid = (said: string, words: string): number => {
  if (words.startsWith(said)) return said.length
  const line = said.lastIndexOf("\n") + 1
  return words.startsWith(said.slice(0, line)) ? line : said.length
}

/** The sentences of a growing text that have been finished since the last call. */
export const newSentences = (
  before: Spoken,
  { blocks, finished, isWhole, text }: GrowingMarkdown
): { readonly text: string; readonly spoken: Spoken } => {
  // Most additions don't end a sentence.
  if (!isWhole && text.slice(Math.max(0, before.end - 1)).search(END) < 0) return { text: "", spoken: before }
  const words = spokenWords(blocks.slice(before.done))
  const from = endOfSaid(before.said, words)
  const last = [...words.slice(from).matchAll(END)].at(-1)
  const isOver = isWhole || text.endsWith("\n")
  const end = isOver ? words.length : last === undefined ? from : from + last.index + 1
  const done = Math.max(before.done, finished.blocks.length)
  const doneWords = done === before.done ? "" : `${spokenWords(blocks.slice(before.done, done))}\n`
  return {
    text: words.slice(from, end).replace(/\s+/g, " ").trim(),
    spoken: { end: text.length, done, said: words.slice(doneWords.length, end) }
  }
}

/** A text with fewer letters has only begun, and is read out from its beginning. */
const JUST_BEGUN = 100

/** Where reading out begins. A user who comes while a text grows hears it from the sentence on that is being written. */
export const beginToListen = (grown: GrowingMarkdown): Spoken =>
  grown.text.length < JUST_BEGUN ? FROM_THE_BEGINNING : newSentences(FROM_THE_BEGINNING, grown).spoken
