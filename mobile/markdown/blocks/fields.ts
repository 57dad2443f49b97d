import { isFilled, isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"
import { readableText, withUnit } from "@quarnix/shared/readableText"
import { cutText } from "../../theme/text/cutText"
import { plainInlineText } from "./inlineMarks"
import { RICH_BLOCK_MAX_ITEMS, RICH_BLOCK_MAX_TEXT } from "./limits"

// How the fields of a block are read. An agent may leave any of them out, or write something else there.

export const record = (value: unknown): JsonObject | null => (isJsonObject(value) ? value : null)

/** Agents write what is to be read in many forms. Null where nothing is said. */
export const text = (value: unknown, longest = RICH_BLOCK_MAX_TEXT): string | null => {
  const said = readableText(value)
  if (said === undefined) return null
  return said.length > longest ? `${cutText(said, longest - 1)}…` : said
}

/** A figure with its unit, wherever that stands. */
export const figure = (value: unknown, unit: unknown): string | null => {
  const said = text(value)
  return said && withUnit(said, text(unit) ?? "")
}

/** Of what its card draws in one style. May be empty. */
export const words = (value: unknown): string => plainInlineText(text(value) ?? "")

/** Also one that is written as a text. */
export const number = (value: unknown): number | null => {
  const isWritten = typeof value === "string" && /^\s*[-+]?\d[\d,]*(?:\.\d+)?\s*$/.test(value)
  const read = isWritten ? Number(value.replaceAll(",", "")) : value
  return typeof read === "number" && Number.isFinite(read) ? read : null
}

export const oneOf = <Choice extends string>(choices: ReadonlyArray<Choice>, value: unknown): Choice | null =>
  choices.find((choice) => choice === value) ?? null

type Present<Fields> = { readonly [Name in keyof Fields]: NonNullable<Fields[Name]> }

/** Nothing where one of the needed fields is missing. */
export const complete = <Needed extends object, Others extends object>(
  needed: Needed,
  others: Others
): (Present<Needed> & Others) | null =>
  Object.values(needed).includes(null) ? null : ({ ...needed, ...others } as Present<Needed> & Others)

export interface Placed {
  /** By it the computer knows an entry. Null behind one that it may count otherwise than we do. */
  readonly place: number | null
}

/**
 * What `read` makes of the entries, without those of which it makes nothing; null where none is left. `needed` are the texts
 * that an entry has at least. One that is only a text has the first of them.
 */
export const items = <Item extends object>(
  value: unknown,
  needed: readonly [string, ...ReadonlyArray<string>],
  read: (entry: JsonObject) => Item | null,
  most = RICH_BLOCK_MAX_ITEMS
): ReadonlyArray<Item & Placed> | null => {
  if (!Array.isArray(value)) return null
  const made: Array<Item & Placed> = []
  let isAsExpected = true
  for (const entry of value.slice(0, most)) {
    const fields = record(entry)
    const item = read(fields ?? { [needed[0]]: entry })
    isAsExpected &&= item !== null && needed.every((name) => isFilled(fields?.[name]))
    if (item !== null) made.push({ ...item, place: isAsExpected ? made.length : null })
  }
  return made.length === 0 ? null : made
}

/** In what a block's lists are counted. */
const LISTS = { items: "条", rows: "行", columns: "列", categories: "项", series: "组", questions: "个问题" }

/** How much of the lists in `body` is not in those of the block; null where all is. */
export const unseenOf = (body: JsonObject, block: object): string | null => {
  const counts = Object.entries(LISTS).flatMap(([name, unit]) => {
    const given = body[name] ?? record(body["x"])?.[name]
    const shown = record(block)?.[name]
    if (!Array.isArray(given) || !Array.isArray(shown)) return []
    const count = given.filter((entry) => text(entry) !== null).length - shown.length
    return count > 0 ? [`${count} ${unit}`] : []
  })
  return counts.length === 0 ? null : `另有 ${counts.join("、")}没有显示`
}
