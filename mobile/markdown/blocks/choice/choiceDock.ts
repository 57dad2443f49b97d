import type { ChoiceBlock } from "../kinds/choice"
import type { ChoiceAnswer } from "./choiceAnswers"

// A screen can show the open question in a place of its own, the dock, such as above the message field.

export interface ChoiceDockEntry {
  readonly key: string
  /** The message that holds the question. */
  readonly messageId: string
  readonly block: ChoiceBlock
  /** Resolves to whether the answers were sent. */
  readonly onAnswer: (answers: ReadonlyArray<ChoiceAnswer>) => Promise<boolean>
}

type Entries = ReadonlyArray<ChoiceDockEntry>

/** Adds an entry, or puts it in the place of the one with the same key. */
export const registerChoiceDockEntry = (entries: Entries, entry: ChoiceDockEntry): Entries => {
  if (entries.includes(entry)) return entries
  return entries.some(({ key }) => key === entry.key)
    ? entries.map((known) => (known.key === entry.key ? entry : known))
    : [...entries, entry]
}

export const unregisterChoiceDockEntry = (entries: Entries, key: string): Entries =>
  entries.some((entry) => entry.key === key) ? entries.filter((entry) => entry.key !== key) : entries

/** Leaves out the questions of messages that ask nothing any more. */
export const keepOpenChoiceDockEntries = (
  entries: Entries,
  isOpen: (messageId: string) => boolean
): Entries =>
  entries.every(({ messageId }) => isOpen(messageId))
    ? entries
    : entries.filter(({ messageId }) => isOpen(messageId))

/** The question that was asked last. */
export const currentChoiceDockEntry = (entries: Entries): ChoiceDockEntry | null => entries.at(-1) ?? null
