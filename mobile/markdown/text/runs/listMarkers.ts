import { childrenOf, type MarkdownNode } from "../parse/markdownNode"

/** Behind a sign, this character keeps Android from drawing an emoji. */
const AS_TEXT = "\ufe0e"
const BULLETS = ["•", "◦", `▪${AS_TEXT}`]

/**
 * The numbers of a list's items, or null if it has none. Written numbers are kept: a lawyer who quotes clauses 3, 7 and 12 of
 * a contract means these. Only repeated ones are counted on, as many write "1." before each item.
 */
export const itemNumbers = (list: MarkdownNode): ReadonlyArray<number> | null => {
  if (!list.ordered) return null
  let last = { written: Number.NaN, shown: 0 }
  return childrenOf(list).map(({ number: written = 1 }) => {
    last = { written, shown: written === last.written ? last.shown + 1 : written }
    return last.shown
  })
}

/** An item's number with the sign that was written behind it: in a contract, "1)" is another clause than "1.". */
export const numberMarker = (item: MarkdownNode, number: number): string =>
  `${number}${item.hasBracket ? ")" : "."}`

/** The number, bullet or box before an item. `depth` is 0 for the outermost list. */
export const listMarker = (item: MarkdownNode, number: number | null, depth: number): string => {
  if (item.type === "task_list_item") return (item.checked ? "☑" : "☐") + AS_TEXT
  return number === null ? BULLETS[depth % BULLETS.length]! : numberMarker(item, number)
}
