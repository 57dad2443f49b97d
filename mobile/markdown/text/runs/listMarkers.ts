import type { MarkdownNode } from "../parse/markdownNode"

/** The last character keeps Android from drawing an emoji. */
const AS_TEXT = "\ufe0e"
const BULLETS = ["•", "◦", `▪${AS_TEXT}`]

/** The number of a list's first item; null where it has none. */
export const firstNumber = ({ ordered, start = 1 }: MarkdownNode): number | null => (ordered ? start : null)

/** What stands before an item. Lists within one another are counted from 0. */
export const listMarker = (item: MarkdownNode, number: number | null, depth: number): string => {
  if (item.type === "task_list_item") return (item.checked ? "☑" : "☐") + AS_TEXT
  return number === null ? BULLETS[depth % BULLETS.length]! : `${number}.`
}
