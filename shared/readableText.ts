import { isJsonObject, isFilled } from "./jsonFields"

// Agents and computers write what is meant to be read in many forms: a sum as a number, a name within a record. Whatever
// is compared, opened or sent back, such as an id, a key or an address, is not read with this.

/** Where a record most likely has what it says. */
const SAYING = ["text", "title", "name", "label", "value", "content"] as const

const isForPrograms = (key: string): boolean => /^(?:id|key|type|kind|url|uri|path)$|_ids?$|Ids?$/.test(key)

/** As a person would write it down. Undefined where the value says nothing: no code is ever shown. */
export const readableText = (value: unknown): string | undefined => {
  if (isFilled(value)) return value.trim()
  if (typeof value === "number") return Number.isFinite(value) ? String(value) : undefined
  if (Array.isArray(value)) return joinedTexts(value, "、")
  if (!isJsonObject(value)) return undefined
  for (const name of SAYING) {
    const text = readableText(value[name])
    // "5" of "5万元" would be another sum.
    if (text !== undefined) return text + (name === "value" ? (readableText(value["unit"]) ?? "") : "")
  }
  const others = Object.entries(value).filter(([key]) => !isForPrograms(key))
  return joinedTexts(
    others.map(([, each]) => each),
    "，"
  )
}

const joinedTexts = (values: ReadonlyArray<unknown>, separator: string): string | undefined =>
  values.flatMap((each) => readableText(each) ?? []).join(separator) || undefined
