import {
  Annotation,
  EditorState,
  type Extension,
  type Range,
  StateEffect,
  StateField,
  type Transaction,
  type TransactionSpec
} from "@codemirror/state"
import { Decoration, type DecorationSet, EditorView, WidgetType } from "@codemirror/view"
import type { TokenPresentation } from "./composerDocument"

// A command, a skill or a file stands in the text as its source, and is drawn as one piece.

/** Marks a change made by the owner, which is not reported back to it as typing. */
export const fromOwner = Annotation.define<boolean>()
export const setChips = StateEffect.define<ReadonlyArray<TokenPresentation>>()

class Chip extends WidgetType {
  private readonly token: TokenPresentation
  constructor(token: TokenPresentation) {
    super()
    this.token = token
  }
  override eq({ token }: Chip) {
    return (
      token.source === this.token.source &&
      token.label === this.token.label &&
      token.iconUri === this.token.iconUri
    )
  }
  override toDOM() {
    const { iconUri, label, source, type } = this.token
    const chip = document.createElement("span")
    chip.className = `composer-chip composer-chip-${type}`
    chip.title = source
    if (iconUri !== null) {
      const icon = document.createElement("img")
      icon.src = iconUri
      icon.alt = ""
      chip.append(icon)
    }
    const name = document.createElement("span")
    name.textContent = label
    chip.append(name)
    return chip
  }
  override ignoreEvent() {
    return false
  }
}

const drawnChips = (tokens: ReadonlyArray<TokenPresentation>, text: string): DecorationSet => {
  const ranges: Array<Range<Decoration>> = []
  let done = 0
  for (const token of tokens) {
    // Tokens of two kinds may overlap, and a late answer may name those of an older text.
    if (token.start < done || text.slice(token.start, token.end) !== token.source) continue
    ranges.push(Decoration.replace({ widget: new Chip(token) }).range(token.start, token.end))
    done = token.end
  }
  return Decoration.set(ranges)
}

const isRestored = (transaction: Transaction) =>
  transaction.isUserEvent("undo") || transaction.isUserEvent("redo")

const chips = StateField.define<DecorationSet>({
  create: () => Decoration.none,
  update: (drawn, transaction) => {
    const { changes, effects, newDoc } = transaction
    // If a skill was chosen, undo may leave only the "$" that opened the menu. The owner says anew what is a chip there.
    const isDoubtful = (from: number, to: number) =>
      isRestored(transaction) && changes.touchesRange(from, to) !== false
    return effects.reduce(
      (next, effect) => (effect.is(setChips) ? drawnChips(effect.value, newDoc.toString()) : next),
      drawn.update({ filter: (from, to) => !isDoubtful(from, to) }).map(changes)
    )
  },
  provide: (field) => [
    EditorView.decorations.from(field),
    EditorView.atomicRanges.of((view) => view.state.field(field))
  ]
})

/** Moves a position inside a chip to the chip's end: there Backspace deletes the chip, and not a letter of its source. */
export const outOfChips = (state: EditorState, position: number): number => {
  let out = position
  state.field(chips).between(position, position, (from, to) => {
    if (from < position && position < to) out = to
  })
  return out
}

const isBlank = (character: string) => character === "" || /\s/.test(character)

/** The blanks that chips lack on either side: without them a chip would fall apart into its source. */
export const missingBlanks = (state: EditorState) => {
  const missing: Array<{ from: number; insert: string }> = []
  state.field(chips).between(0, state.doc.length, (from, to) => {
    if (from > 0 && !isBlank(state.sliceDoc(from - 1, from))) missing.push({ from, insert: " " })
    if (!isBlank(state.sliceDoc(to, to + 1))) missing.push({ from: to, insert: " " })
  })
  return missing
}

type Filtered = TransactionSpec | ReadonlyArray<TransactionSpec>

const isTyped = (transaction: Transaction) => transaction.docChanged && !transaction.annotation(fromOwner)

/**
 * A letter typed at the edge of a chip gets its blank in the same step, so that undo takes both. Who deletes the blank
 * between a chip and a word only steps over it.
 */
const keepChipsApart = EditorState.transactionFilter.of((transaction): Filtered => {
  const isEdit = transaction.isUserEvent("input") || transaction.isUserEvent("delete")
  if (!isTyped(transaction) || !isEdit || transaction.isUserEvent("input.type.compose")) return transaction
  const changes = missingBlanks(transaction.state)
  return changes.length === 0 ? transaction : [transaction, { changes, sequential: true }]
})

/**
 * On Android the keyboard sees the source of the chips, and may correct or delete in its middle. What is deleted in part
 * goes as a whole; what would be written into a chip is refused.
 */
const keepChipsWhole = EditorState.transactionFilter.of((transaction): Filtered => {
  if (!isTyped(transaction) || isRestored(transaction)) return transaction
  const hurt: Array<{ readonly from: number; readonly to: number }> = []
  let isWrittenInto = false
  transaction.changes.iterChanges((changedFrom, changedTo, _from, _to, inserted) => {
    transaction.startState.field(chips).between(changedFrom, changedTo, (from, to) => {
      const isInside = changedFrom === changedTo && from < changedFrom && changedFrom < to
      const isCut = from < changedTo && changedFrom < to && (changedFrom > from || changedTo < to)
      if (!isInside && !isCut) return
      isWrittenInto ||= inserted.length > 0
      hurt.push({ from: Math.min(from, changedFrom), to: Math.max(to, changedTo) })
    })
  })
  if (hurt.length === 0) return transaction
  if (isWrittenInto) return []
  const from = Math.min(...hurt.map((range) => range.from))
  const to = Math.max(...hurt.map((range) => range.to))
  return { changes: { from, to }, selection: { anchor: from }, userEvent: "delete.backward" }
})

/** Draws chips, and keeps them whole whatever is typed. */
export const chipsInText: Extension = [chips, keepChipsApart, keepChipsWhole]
