import type { ParagraphLayout } from "./paperBlock"

// Markdown does not say which lines of a pleading are indented, and which stand on the right. Their words do.

const SIGNER = /^(?:具状人|起诉人|上诉人|答辩人|申请人|代理人|委托诉讼代理人|附件人)[：:]/

const DATE =
  /^(?:\d{4}\s*年\s*\d{1,2}\s*月\s*\d{1,2}\s*日|[〇零一二三四五六七八九]{4}年[一二三四五六七八九十]{1,3}月[一二三四五六七八九十]{1,3}日)$/

/** "1.", "（一）", "一、", "第三条" */
const NUMBERING =
  /^(?:\d+[.、．)）]|[（(][\d一二三四五六七八九十]+[)）]|[一二三四五六七八九十百]+、|第[一二三四五六七八九十百\d]+[条项章节部分])/

/** "原告：", "案由：" */
const SHORT_LABEL = /^[^，。；：:\n]{1,10}[：:]/

const SENTENCE_END = /[。；！？]$/

const LONGEST_LINE = 16

const RIGHT: ParagraphLayout = { indent: false, align: "right" }
const FLUSH: ParagraphLayout = { indent: false, align: "left" }
const INDENTED: ParagraphLayout = { indent: true, align: "left" }

const firstLine = (text: string) => text.trim().split("\n", 1)[0]!.trim()

const isDate = (text: string) => DATE.test(firstLine(text)) && !SENTENCE_END.test(text.trim())

const isSigner = (text: string) => SIGNER.test(firstLine(text))

/**
 * A pleading names its parties at its head in the same words with which they sign it at its foot. They sign behind the
 * court's address, or right above the date.
 */
const isSignature = (texts: ReadonlyArray<string>, index: number, isBehindAddress: boolean): boolean => {
  if (!isSigner(texts[index]!)) return false
  if (isBehindAddress || texts[index]!.split("\n").slice(1).some(isDate)) return true
  const next = texts.slice(index + 1).find((text) => !isSigner(text))
  return next === undefined ? index > 0 : isDate(next)
}

const layoutOf = (text: string): ParagraphLayout => {
  const line = firstLine(text)
  const whole = text.trim()
  if (line === "此致") return INDENTED
  if (NUMBERING.test(line) || SHORT_LABEL.test(line)) return FLUSH
  return Array.from(whole).length < LONGEST_LINE && !SENTENCE_END.test(whole) ? FLUSH : INDENTED
}

/** How each paragraph of a document stands on the sheet. */
export const paragraphLayouts = (texts: ReadonlyArray<string>): ReadonlyArray<ParagraphLayout> => {
  const address = texts.findIndex((text) => firstLine(text) === "此致")
  return texts.map((text, index) => {
    const isBehindAddress = address !== -1 && index > address
    return isDate(text) || isSignature(texts, index, isBehindAddress) ? RIGHT : layoutOf(text)
  })
}
