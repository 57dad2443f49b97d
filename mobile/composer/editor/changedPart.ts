import type { TextSelection } from "./nativeEvents"

/** Texts are compared by so many letters at a time: one by one, those of a long message would take a phone long. */
const BLOCK = 100

const sameAtStart = (a: string, b: string, most: number) => {
  let same = 0
  while (same + BLOCK <= most && a.startsWith(b.slice(same, same + BLOCK), same)) same += BLOCK
  while (same < most && a[same] === b[same]) same++
  return same
}

const sameAtEnd = (a: string, b: string, most: number) => {
  let same = 0
  while (same + BLOCK <= most && a.endsWith(b.slice(-same - BLOCK, b.length - same), a.length - same))
    same += BLOCK
  while (same < most && a.at(-1 - same) === b.at(-1 - same)) same++
  return same
}

/**
 * The part in which two texts differ. If that could be several places, as when "啊啊" gets another "啊", it is the last one, or
 * the last before the caret if the new letters stand before it. It begins at `selectedFrom` at the latest: who selects "合同审查"
 * and types "合同" has replaced all of it.
 */
export const changedPart = (before: string, after: string, caret?: number, selectedFrom = Infinity) => {
  const shorter = Math.min(before.length, after.length)
  const behindCaret =
    caret === undefined ? 0 : sameAtEnd(before, after, Math.min(before.length, after.length - caret))
  const from = sameAtStart(before, after, Math.min(shorter - behindCaret, selectedFrom))
  const behind = caret === undefined ? sameAtEnd(before, after, shorter - from) : behindCaret
  return { from, to: before.length - behind, written: after.slice(from, after.length - behind) }
}

/**
 * Whether this place lies before what was changed. It also does if a paragraph was added right there: a message that comes back
 * must not cut the sentence in two that the user is writing.
 */
export const isBeforeChange = (
  { from, to, written }: ReturnType<typeof changedPart>,
  position: number
): boolean => position < to || (position === from && written.startsWith("\n\n"))

/**
 * Where a selection stands once the text has become another one: between the same words, if they are still there. What is added
 * right behind selected words is not selected: typed over, it would be lost.
 */
export const carriedSelection = (
  before: string,
  after: string,
  { end, start }: TextSelection
): TextSelection => {
  const change = changedPart(before, after)
  const carried = (position: number) => {
    if (!isBeforeChange(change, position)) return position + after.length - before.length
    return position <= change.from ? position : change.from + change.written.length
  }
  return { start: carried(start), end: start < end && end === change.from ? end : carried(end) }
}
