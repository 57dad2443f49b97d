import { readableText, withUnit } from "@quarnix/contracts/readableText"
import { isFilled, isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"
import { cutText } from "../../theme/text/cutText"
import { plainInlineText } from "./inlineMarks"
import { RICH_BLOCK_MAX_ITEMS, RICH_BLOCK_MAX_TEXT } from "./limits"

// How the fields of a block are read. An agent may leave any of them out, or write something else there.

export const record = (value: unknown): JsonObject | null => (isJsonObject(value) ? value : null)

/** A field as text, in whichever form the agent wrote it. Null if it says nothing. */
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

/** A field without its marks for bold and code, for words that the card draws in one style. Empty if there is none. */
export const words = (value: unknown): string => plainInlineText(text(value) ?? "")

/** Also reads a number that is written as a text, such as "1,200". */
export const number = (value: unknown): number | null => {
  const isWritten = typeof value === "string" && /^\s*[-+]?\d[\d,]*(?:\.\d+)?\s*$/.test(value)
  const read = isWritten ? Number(value.replaceAll(",", "")) : value
  return typeof read === "number" && Number.isFinite(read) ? read : null
}

export const oneOf = <Choice extends string>(choices: ReadonlyArray<Choice>, value: unknown): Choice | null =>
  choices.find((choice) => choice === value) ?? null

type Present<Fields> = { readonly [Name in keyof Fields]: NonNullable<Fields[Name]> }

/** All fields together, or null if one of those in `needed` is null. */
export const complete = <Needed extends object, Others extends object>(
  needed: Needed,
  others: Others
): (Present<Needed> & Others) | null =>
  Object.values(needed).includes(null) ? null : ({ ...needed, ...others } as Present<Needed> & Others)

export interface Placed {
  /** The entry's number, by which the computer knows it. Null from the first entry on that the computer may count differently. */
  readonly place: number | null
}

/**
 * The entries that `read` can read, or null if there are none. `needed` names the texts that every entry should have. An entry
 * that is only a text counts as the first of them.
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

/** The unit in which each list of a block is counted. */
const LISTS = { items: "条", rows: "行", columns: "列", categories: "项", series: "组", questions: "个问题" }

/** Says how much of the lists in `body` the block leaves out, as in "另有 3 条没有显示". Null if that is nothing. */
export const unseenOf = (body: JsonObject, block: object): string | null => {
  const counts = Object.entries(LISTS).flatMap(([name, unit]) => {
    const given = body[name] ?? record(body["x"])?.[name]
    const shown = record(block)?.[name]
    if (!Array.isArray(given) || !Array.isArray(shown)) return []
    // A table may have a column without a name, which would hide that another one is missing.
    const count =
      given.filter((entry) => text(entry) !== null).length - shown.filter((entry) => entry !== "").length
    return count > 0 ? [`${count} ${unit}`] : []
  })
  return counts.length === 0 ? null : `另有 ${counts.join("、")}没有显示`
}
