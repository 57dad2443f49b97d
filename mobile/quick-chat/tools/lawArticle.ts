import * as Predicate from "effect/Predicate"

// The statute service answers with records of its own, in which a text may stand alone or first in a list.

const fieldText = (value: unknown): string => {
  const text: unknown = Array.isArray(value) ? value[0] : value
  return typeof text === "string" ? text.trim() : ""
}

const parsed = (text: string): unknown => {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

const UNKNOWN = "未标注"

/** A line with two labelled facts. Empty if neither is known. */
const pair = (first: string, firstText: string, second: string, secondText: string) =>
  firstText === "" && secondText === ""
    ? []
    : [`【${first}】${firstText || UNKNOWN}\u3000【${second}】${secondText || UNKNOWN}`]

const one = (name: string, text: string) => (text === "" ? [] : [`【${name}】${text}`])

const sourceOf = (url: string): string =>
  /\((https?:\/\/[^\s)]+)\)/.exec(url)?.[1] ?? (url.startsWith("http") ? url : "")

/** An answer of the statute service as a person would write it down; null where it is none. */
export const formatQuickLawArticle = (json: string): string | null => {
  const answer = parsed(json)
  const data = Predicate.isObject(answer) ? answer["Data"] : undefined
  if (!Predicate.isObject(data)) return null
  const field = (name: string) => fieldText(data[name])
  const [title, text] = [field("Title"), field("FullText")]
  if (title === "" || text === "") return null
  return [
    `【法规】${title}`,
    ...one("文号", field("DocumentNO")),
    ...one("制定机关", field("IssueDepartment")),
    ...pair("公布", field("IssueDate"), "施行", field("ImplementDate")),
    ...pair("效力层级", field("EffectivenessDic"), "时效性", field("TimelinessDic")),
    ...one("来源", sourceOf(field("Url"))),
    "",
    `【条文】\n${text}`
  ].join("\n")
}

const NOT_FOUND =
  /(?:未找到|未取到|没有取到|没有条文|未返回|未查询到|暂无)[^]{0,6}?(?:条文|结果)|not\s+found|no\s+result/i

const WORDINGS = ["FullText", "fullText", "articleText", "text", "content"]
const WRAPPINGS = ["Data", "data", "result"]
const DEEPEST = 5

/** Whether an answer holds the wording of an article, and does not only say that there is none. */
export const hasQuickLawArticleText = (value: unknown, depth = 0): boolean => {
  if (depth >= DEEPEST) return false
  const within = (inner: unknown) => hasQuickLawArticleText(inner, depth + 1)
  if (typeof value === "string") {
    const inner = parsed(value)
    return inner === undefined ? value.trim() !== "" && !NOT_FOUND.test(value) : within(inner)
  }
  if (Array.isArray(value)) return value.some(within)
  if (!Predicate.isObject(value)) return false
  return (
    WORDINGS.some((name) => fieldText(value[name]) !== "") || WRAPPINGS.some((name) => within(value[name]))
  )
}
