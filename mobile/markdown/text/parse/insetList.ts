import type { Tokens } from "marked"

const INSET_ITEM = /^(?: {4,12}|\t{1,3})(?=(?:[-*+]|\d{1,9}[.)])[ \t]+\S)/

/**
 * Reads a list that is indented as a whole, such as "    - 借条" below "（一）证据". The parser takes "（一）" for no list item, and
 * would read the lines below it as text. The items keep their lines as they are written.
 */
export const insetList = (
  text: string,
  listOf: (lines: string) => Tokens.List | false | undefined
): Tokens.List | undefined => {
  const [inset] = INSET_ITEM.exec(text) ?? []
  if (inset === undefined) return undefined
  const [lines = ""] = new RegExp(`^(?:(?:${inset}[^\\n]*|[ \\t]*)(?:\\n|$))*`).exec(text) ?? []
  const list = listOf(lines.replace(new RegExp(`^${inset}`, "gm"), ""))
  if (!list) return undefined
  let end = 0
  const items = list.items.map((item) => {
    const start = end
    for (const line of item.raw.split(/(?<=\n)/))
      end += (text.startsWith(inset, end) ? inset.length : 0) + line.length
    return { ...item, raw: text.slice(start, end) }
  })
  return { ...list, raw: text.slice(0, end), items }
}
