import { readableText } from "@quarnix/contracts/readableText"
import { fieldsOf, type JsonObject, trimmed } from "@quarnix/shared/jsonFields"

// The fields of a card depend on its kind. A steward may leave any of them out, or write them in another form. Text that the
// lawyer only reads is accepted in any form. Values that are compared or sent must have the agreed form.

/** The first value that is a text and not empty. */
export const textOf = (...values: ReadonlyArray<unknown>): string => firstOf(values, trimmed)

/** Like `textOf`, but also accepts numbers, lists and records. Only for text that the lawyer just reads. */
export const wordsOf = (...values: ReadonlyArray<unknown>): string => firstOf(values, readableText)

const firstOf = (values: ReadonlyArray<unknown>, read: (value: unknown) => string | undefined): string => {
  for (const value of values) {
    const text = read(value)
    if (text) return text
  }
  return ""
}

/** The first value that has readable text. A list is read as paragraphs. */
export const proseOf = (...values: ReadonlyArray<unknown>): string =>
  firstOf(values, (value) =>
    listOf(value)
      .flatMap((paragraph) => readableText(paragraph) ?? [])
      .join("\n")
  )

/** A text that is sent to somebody or written to a file. Empty unless all of it can be read. */
export const letterOf = (value: unknown): string => {
  const paragraphs = listOf(value)
  return paragraphs.every((each) => typeof each === "string") ? paragraphs.join("\n").trim() : ""
}

/** The text of a card whose kind has no fields of its own for it. */
export const saidIn = ({ content, detail, text }: JsonObject): string => proseOf(text, content, detail)

/** Whether a value means "no". Agents may write "false" as a text, which would count as true. */
export const isNo = (value: unknown): boolean =>
  value === false || value === 0 || (typeof value === "string" && /^\s*(?:false|no|0|否)\s*$/i.test(value))

/** The entries of a list. Agents may write a single entry without a list around it. */
export const listOf = (value: unknown): ReadonlyArray<unknown> => {
  if (Array.isArray(value)) return value
  return value == null || value === "" ? [] : [value]
}

export const entriesOf = (value: unknown): ReadonlyArray<JsonObject> => listOf(value).map(fieldsOf)

const isBlank = (entry: unknown): boolean =>
  typeof entry === "string"
    ? entry.trim() === ""
    : entry == null || (typeof entry === "object" && Object.values(entry).every(isBlank))

/** The note that some entries of a list could not be read. Null where none is missing. */
export const missingNote = (given: unknown, read: number, unit: string): string | null => {
  const missing = listOf(given).filter((entry) => !isBlank(entry)).length - read
  return missing > 0 ? `另有 ${missing} ${unit}没有读出，请到电脑上查看。` : null
}

/** A note about offered answers that can't be shown as options. */
export const untapped = (given: unknown, options: ReadonlyArray<unknown>): string | null =>
  Array.isArray(given) ? missingNote(given, options.length, "个选项") : wordsOf(given) || null

interface Warning {
  readonly text: string
  readonly fields: JsonObject
}

/** What may stand before the result, such as "经系统检索，" or "与其他日程". */
const LOOKED =
  "(?:[经已]?(?:系统)?(?:检索|核查|排查|查询)[，,]?)?(?:[与和]其他(?:日程|安排))?(?:目前|[暂均尚])?"
const NOTHING =
  "(?:无|没有|不存在|不构成|不(?=冲突)|(?:未|没有)(?:发现|检出|检索到|查到|命中|见))(?:任何)?(?:利益|时间|日程)?(?:冲突|利冲|命中)?(?:记录|情形|情况)?"

/** Matches a text that says "no conflicts" and nothing else. "无明显冲突" and "未检索" do not match: they are warnings. */
const ALL_WELL = new RegExp(
  `^(?:${LOOKED}${NOTHING}|none(?: found)?|no(?: conflicts?)?(?: found)?|n/a|false|0|[-–—/]+)[。.]?$`,
  "i"
)

/** Whether a text says that there is no conflict. A bare "无" is not enough: it may mean anything else. */
export const saysNoConflict = (text: string): boolean => /冲突|利冲|命中/.test(text) && ALL_WELL.test(text)

/** Reads warnings in any form. One without a readable text still counts as a warning. */
const warningsIn = (value: unknown): ReadonlyArray<Warning> =>
  listOf(value).flatMap((entry) => {
    const fields = fieldsOf(entry)
    const text = wordsOf(fields["name"], fields["party"], fields["entity"], fields["title"], entry)
    const isNone = text === "" ? !entry || Object.keys(entry).length === 0 : ALL_WELL.test(text)
    return isNone && entry !== true ? [] : [{ text: text || "一处没有写明的事项", fields }]
  })

/** The names under which stewards list conflicts. */
const CONFLICTS = /^(?:conflicts?|(?:conflict_?)?hits?)$/i

/** The conflicts that a card names. Null if it says nothing about conflicts. The same one may come under two names. */
export const conflictsIn = (payload: JsonObject): ReadonlyArray<Warning> | null => {
  const lists = Object.entries(payload).flatMap(([name, value]) =>
    CONFLICTS.test(name) && value != null ? [warningsIn(value)] : []
  )
  if (lists.length === 0) return null
  return lists.reduce((all, list) => [
    ...all,
    ...list.filter(({ text }) => !all.some((each) => each.text === text))
  ])
}

const FIGURES = /^-?(?:\d+|\d{1,3}(?:,\d{3})+)(?:\.\d+)?$/

/** The value as a number. A text counts if it is nothing but a number, such as "12,000". */
export const numberOf = (value: unknown): number | null => {
  const number =
    typeof value === "string" && FIGURES.test(value.trim()) ? Number(value.replaceAll(",", "")) : value
  return typeof number === "number" && Number.isFinite(number) ? number : null
}

/** Joins the parts that are not empty. */
export const joined = (parts: ReadonlyArray<string | null | undefined>, separator = " · "): string =>
  parts.filter(Boolean).join(separator)
