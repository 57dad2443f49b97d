import { fieldsOf, isJsonObject } from "@quarnix/shared/jsonFields"
import * as Predicate from "effect/Predicate"

/**
 * Matches a Chinese character or punctuation mark. Full-width letters and digits are left out, because "１００ ２００" are two sums.
 */
const CHINESE = "[\\p{Script=Han}\\u3000-\\u303f\\uff01-\\uff0f\\uff1a-\\uff20\\uff3b-\\uff40\\uff5b-\\uff5e]"

/** Recognition puts blanks into Chinese words. Lookarounds find every one of them, also in "合 同 书". */
const BLANK_BETWEEN_CHINESE = new RegExp(`(?<=${CHINESE}) (?=${CHINESE})`, "gu")

interface Part {
  readonly page: number
  readonly text: string
}

const partsIn = (list: unknown, member: string, clean: (text: string) => string): ReadonlyArray<Part> =>
  (Array.isArray(list) ? list : []).flatMap((entry: unknown) => {
    const text = isJsonObject(entry) ? entry[member] : undefined
    if (typeof text !== "string" || clean(text) === "") return []
    const page = Predicate.hasProperty(entry, "page") ? entry.page : undefined
    return [{ text: clean(text), page: Number.isFinite(page) ? Number(page) : 1 }]
  })

/**
 * The text in an answer of the recognition service, page by page. Each page's tables follow its text. Empty if nothing was
 * recognised.
 */
export const textFromOcrResponse = (answer: unknown): string => {
  const { segments, tables } = fieldsOf(answer)
  const parts = [
    ...partsIn(segments, "text", (text) => text.replace(BLANK_BETWEEN_CHINESE, "").trim()),
    ...partsIn(tables, "markdown", (text) => text.trim())
  ]
  return [...Map.groupBy(parts, ({ page }) => page)]
    .toSorted(([a], [b]) => a - b)
    .map(([, ofPage]) => ofPage.map(({ text }) => text).join("\n"))
    .join("\n\n")
}
