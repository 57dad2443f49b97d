import { isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"
import { cutText } from "../../theme/text/cutText"
import { RICH_BLOCK_MAX_ITEMS, RICH_BLOCK_MAX_TEXT } from "./limits"

// How the fields of a block are read. An agent may leave any of them out, or write something else there.

export const record = (value: unknown): JsonObject | null => (isJsonObject(value) ? value : null)

/** May be empty: what is no text reads as an empty one. */
export const plain = (value: unknown): string =>
  typeof value === "string" ? cutText(value.trim(), RICH_BLOCK_MAX_TEXT) : ""

export const text = (value: unknown, longest = RICH_BLOCK_MAX_TEXT): string | null =>
  typeof value === "string" ? cutText(value.trim(), longest) || null : null

export const oneOf = <Choice extends string>(choices: ReadonlyArray<Choice>, value: unknown): Choice | null =>
  choices.find((choice) => choice === value) ?? null

type Present<Fields> = { readonly [Name in keyof Fields]: NonNullable<Fields[Name]> }

/** Nothing where one of the needed fields is missing. */
export const complete = <Needed extends object, Others extends object>(
  needed: Needed,
  others: Others
): (Present<Needed> & Others) | null =>
  Object.values(needed).includes(null) ? null : ({ ...needed, ...others } as Present<Needed> & Others)

/** What `read` makes of the entries, without those of which it makes nothing; null where none is left. */
export const items = <Item>(
  value: unknown,
  read: (entry: JsonObject) => Item | null,
  most = RICH_BLOCK_MAX_ITEMS
): ReadonlyArray<Item> | null => {
  if (!Array.isArray(value)) return null
  const made: Array<Item> = []
  for (const entry of value.slice(0, most)) {
    const fields = record(entry)
    const item = fields && read(fields)
    if (item !== null) made.push(item)
  }
  return made.length === 0 ? null : made
}
