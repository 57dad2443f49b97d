// Agents and computers write texts for people in many forms: a sum as a number, a name within a record. This file makes one text
// of them. Don't use it for ids, keys and addresses, which are compared, opened or sent back.

/** The fields in which a record most likely has its text, the likeliest first. */
const SAYING = ["text", "title", "name", "label", "value", "content"] as const

const isForPrograms = (key: string): boolean => /^(?:id|key|type|kind|url|uri|path)$|_ids?$|Ids?$/.test(key)

/** Nobody nests texts this deeply. Without a limit, thousands of lists inside one another would overflow the stack. */
const DEEPEST = 100

/**
 * Adds the unit to a text that ends with a number: "5" and "万元" give "5万元". A text such as "5万元" already has its own unit, and
 * stays as it is.
 */
export const withUnit = (text: string, unit: string): string => {
  const [, last] = /([\d０-９一二三四五六七八九十百千万亿])(?:[(（][^\d()（）]*)?[)）]?$/.exec(text) ?? []
  if (last === undefined) return text
  // "50万" and "美元" give "50万美元". "10万" and "万元" give "10万元", not "10万万元".
  return text + (/[万亿]/.test(last) ? unit.replace(/^[万亿]/, "") : unit)
}

const textWithin = (value: unknown, depth: number): string | undefined => {
  if (typeof value === "string") return value.trim() || undefined
  if (typeof value === "number") return Number.isFinite(value) ? String(value) : undefined
  if (depth === DEEPEST) return undefined
  const within = (inner: unknown) => textWithin(inner, depth + 1)
  const joined = (values: ReadonlyArray<unknown>, separator: string) =>
    values.flatMap((each) => within(each) ?? []).join(separator) || undefined
  if (Array.isArray(value)) return joined(value, "、")
  if (typeof value !== "object" || value === null) return undefined
  const fields: Readonly<Record<string, unknown>> = { ...value }
  for (const name of SAYING) {
    const text = within(fields[name])
    if (text !== undefined) return name === "value" ? withUnit(text, within(fields["unit"]) ?? "") : text
  }
  const others = Object.entries(fields).filter(([key]) => !isForPrograms(key))
  return joined(
    others.map(([, each]) => each),
    "，"
  )
}

/** The value as a person would write it down. Undefined where it holds no text: the user never sees JSON. */
export const readableText = (value: unknown): string | undefined => textWithin(value, 0)
