import { changedPart, isBeforeChange } from "./changedPart"
import type { TokenPresentation } from "./composerDocument"

/** A chip, and where its label stands in the field. */
interface LabelledChip {
  readonly token: TokenPresentation
  readonly from: number
  readonly to: number
}

/**
 * A text in two forms: `source`, as the agent reads it, and `shown`, with labels in place of the chips' sources, for a field
 * that can only hold plain text.
 */
export interface LabelText {
  readonly source: string
  readonly shown: string
  readonly chips: ReadonlyArray<LabelledChip>
}

export const labelText = (source: string, tokens: ReadonlyArray<TokenPresentation>): LabelText => {
  const chips: Array<LabelledChip> = []
  let shown = ""
  let done = 0
  for (const token of tokens) {
    // Tokens of two kinds may overlap, and a late answer may name those of an older text.
    if (token.start < done || source.slice(token.start, token.end) !== token.source) continue
    shown += source.slice(done, token.start)
    const from = shown.length
    shown += token.label
    chips.push({ token, from, to: shown.length })
    done = token.end
  }
  return { source, shown: shown + source.slice(done), chips }
}

/** Converts a position in `shown` to one in `source`. Within a label, that is the position behind the chip. */
export const sourcePosition = ({ chips }: LabelText, position: number): number => {
  const chip = chips.findLast(({ from }) => from < position)
  return chip ? chip.token.end + Math.max(0, position - chip.to) : position
}

/** Converts a position in `source` to one in `shown`. Within a chip, that is the position behind its label. */
export const shownPosition = ({ chips }: LabelText, position: number): number => {
  const chip = chips.findLast(({ token }) => token.start < position)
  return chip ? chip.to + Math.max(0, position - chip.token.end) : position
}

const sizeOf = ({ from, to, written }: ReturnType<typeof changedPart>) => to - from + written.length

/** What the field holds, and where in it the caret stands. */
export interface Typed {
  readonly shown: string
  readonly caret: number
}

/**
 * A field shows its owner's new text, `now`, only a moment later. What the user types until then changes the `old` text: this
 * makes the same change to the new one.
 */
export const typedMeanwhile = (old: string, now: string, typed: Typed): Typed => {
  const { from, to, written } = changedPart(old, typed.shown, typed.caret)
  const isInOld = sizeOf({ from, to, written }) < sizeOf(changedPart(now, typed.shown, typed.caret))
  const owners = changedPart(old, now)
  // If the user typed into the words that the owner has replaced, everything in the field stays as it is.
  if (!isInOld || (from < owners.to && owners.from < to)) return typed
  const moved = isBeforeChange(owners, from) ? 0 : now.length - old.length
  const caret = from + moved + written.length
  return { shown: now.slice(0, from + moved) + written + now.slice(to + moved), caret }
}

/**
 * Once a field shows its owner's new text, its caret is as far from the end as it was in the `old` one, and only another moment
 * later at its `place`. What is typed in between belongs to that place: the user may be in the middle of a sentence when a
 * message comes back below it.
 */
export const typedInPlace = (old: string, now: string, typed: Typed, place: number): Typed => {
  const { from, to, written } = changedPart(now, typed.shown, typed.caret)
  const added = now.length - old.length
  const isMisplaced = place <= changedPart(old, now).from && place < from && to === place + added
  if (!isMisplaced) return typed
  const start = Math.max(0, from - added)
  return { shown: now.slice(0, start) + written + now.slice(place), caret: start + written.length }
}

const shifted = (token: TokenPresentation, by: number): TokenPresentation => ({
  ...token,
  start: token.start + by,
  end: token.end + by
})

/** The text after the user has changed the field to `shown`. If the result's `shown` differs, it has to be put into the field. */
export const afterFieldChange = (text: LabelText, shown: string, caret: number): LabelText => {
  let { from, to, written } = changedPart(text.shown, shown, caret)
  // A chip is deleted whole or not at all, and what is written into one lands behind it.
  for (const chip of text.chips) {
    if (from === to && chip.from < from && from < chip.to) from = to = chip.to
    if (from < to && from < chip.to && chip.from < to) {
      from = Math.min(from, chip.from)
      to = Math.max(to, chip.to)
    }
  }
  const start = sourcePosition(text, from)
  const end = from === to ? start : sourcePosition(text, to)
  const kept = text.chips
    .map(({ token }) => token)
    .filter((token) => token.end <= start || token.start >= end)
  // Without a blank on both sides a chip would fall apart into its source.
  const inFront = written || text.source.slice(0, start)
  const behind = written || text.source.slice(end)
  const needsBlankInFront = kept.some((token) => token.end === start) && /^\S/.test(behind)
  const needsBlankBehind = kept.some((token) => token.start === end) && /\S$/.test(inFront)
  if (needsBlankBehind && (written !== "" || !needsBlankInFront)) written += " "
  if (needsBlankInFront) written = ` ${written}`
  const source = text.source.slice(0, start) + written + text.source.slice(end)
  const by = source.length - text.source.length
  return labelText(
    source,
    kept.map((token) => (token.start >= end ? shifted(token, by) : token))
  )
}
