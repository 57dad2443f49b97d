const LINE = /[^\n]*(?:\n|$)/y
const ITEM = /^ {0,3}(?:[-*+]|(\d{1,9})[.)])(?:\s|$)/

export const beginsItem = (text: string): boolean => ITEM.test(text)

/** With a heading, a quote, code, a line across or markup of its own, any list is over. */
const OTHER_BLOCK =
  /^(?:#{1,6}\s|>|```|~~~|([-*_])[ \t]*(?:\1[ \t]*){2,}\s*$|<(?:!--|\/?(?:center|details|div|h\d|li|ol|p|pre|section|summary|table|ul)\b))/i

/** "2024. 1. 5 立案" begins with a date, and not with the number of an item. */
export const DAY = /^ {0,3}(?:19|20)\d\d\.[ \t]+\d{1,2}\.[ \t]/

/**
 * Where a list is over. By the standard, a line right below an item belongs to it, and the next item goes on with the list:
 * of "1. 甲", "二、程序" and "1. 乙", the last would be 2. But a list does not begin again from 1.
 */
export const listEnd = (text: string): number => {
  let last = Number.NaN
  let isApart = false
  /** Where the lines begin that stand between the last item and the next. */
  let below: number | undefined
  for (let start = 0; start < text.length; start = LINE.lastIndex) {
    LINE.lastIndex = start
    const line = LINE.exec(text)![0]
    if (DAY.test(line) || OTHER_BLOCK.test(line)) return start
    const [item, number] = ITEM.exec(line) ?? []
    if (item !== undefined) {
      const written = Number(number)
      if (below !== undefined && written <= last) return below
      last = written
      below = undefined
    } else if (/^\S/.test(line)) {
      if (isApart || start === 0) return start
      below ??= start
    }
    isApart = line.trim() === ""
  }
  return text.length
}
