import { changedPart, isBeforeChange } from "./changedPart"
import type { TokenPresentation } from "./composerDocument"

/** A chip, and where its label stands in the field. */
interface LabelledChip {
  readonly token: TokenPresentation
  readonly from: number
  readonly to: number
  /** Where the chip ends in `source`, together with a blank behind it that the field does not show. */
  readonly end: number
}

/**
 * A text in two forms: `source`, as the agent reads it, and `shown`, with labels in place of the chips' sources, for a field
 * that can only hold plain text.
 */
export interface LabelText {
  readonly source: string
  readonly shown: string
  readonly chips: ReadonlyArray<LabelledChip>
  /** Where `source` has a blank that a chip needs beside it, but that the user has not written. The field does not show it. */
  readonly added: ReadonlyArray<number>
}

export const labelText = (
  source: string,
  tokens: ReadonlyArray<TokenPresentation>,
  added: ReadonlyArray<number> = []
): LabelText => {
  const chips: Array<LabelledChip> = []
  let shown = ""
  let done = 0
  for (const token of tokens) {
    // Tokens of two kinds may overlap, and a late answer may name those of an older text.
    if (token.start < done || source.slice(token.start, token.end) !== token.source) continue
    shown += source.slice(done, added.includes(token.start - 1) ? token.start - 1 : token.start)
    const end = added.includes(token.end) ? token.end + 1 : token.end
    const from = shown.length
    shown += token.label
    chips.push({ token, from, to: shown.length, end })
    done = end
  }
  return { source, shown: shown + source.slice(done), chips, added }
}

/**
 * Converts a position in `shown` to one in `source`. Within a label, that is the position right behind the chip, also if a blank
 * follows that the field does not show: who has just deleted this blank gets the menu back.
 */
export const sourcePosition = ({ chips }: LabelText, position: number): number => {
  const chip = chips.findLast(({ from }) => from < position)
  if (chip === undefined) return position
  return position > chip.to ? chip.end + position - chip.to : chip.token.end
}

/** Converts a position in `source` to one in `shown`. Within a chip, that is the position behind its label. */
export const shownPosition = ({ chips }: LabelText, position: number): number => {
  const chip = chips.findLast(({ token }) => token.start < position)
  return chip ? chip.to + Math.max(0, position - chip.end) : position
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
 * The text after the user has changed the field to `shown`, and where the caret then is in the field. What is written beside a
 * chip stays as it is, because the keyboard may not have finished the word. Only if a label was changed does the result's `shown`
 * differ, and has to be put into the field. What was selected until then began at `selectedFrom`.
 */
export const afterFieldChange = (
  text: LabelText,
  shown: string,
  caret: number,
  selectedFrom: number
): { readonly text: LabelText; readonly caret: number } => {
  const { written, ...changed } = changedPart(text.shown, shown, caret, selectedFrom)
  let { from, to } = changed
  // A chip is deleted whole or not at all, and what is written into one lands behind it.
  for (const chip of text.chips) {
    if (from === to && chip.from < from && from < chip.to) from = to = chip.to
    if (from < to && from < chip.to && chip.from < to) {
      from = Math.min(from, chip.from)
      to = Math.max(to, chip.to)
    }
  }
  const next = text.shown.slice(0, from) + written + text.shown.slice(to)
  let source = ""
  let done = 0
  const tokens: Array<TokenPresentation> = []
  const added: Array<number> = []
  const addBlank = () => {
    added.push(source.length)
    source += " "
  }
  for (const chip of text.chips) {
    if (chip.from < to && from < chip.to) continue
    const start = chip.from < to ? chip.from : chip.from + next.length - text.shown.length
    source += next.slice(done, start)
    if (/\S/.test(source.at(-1) ?? "")) addBlank()
    tokens.push({ ...chip.token, start: source.length, end: source.length + chip.token.source.length })
    source += chip.token.source
    done = start + chip.token.label.length
    if (!/\s/.test(next[done] ?? "")) addBlank()
  }
  return {
    text: labelText(source + next.slice(done), tokens, added),
    caret: caret < changed.from ? caret : from + caret - changed.from
  }
}
