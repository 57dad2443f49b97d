/** A model as a computer or the AI service names it. */
interface NamedModel {
  /** The model's id, maybe with its provider in front, as in "deepseek/deepseek-v4-pro". */
  readonly slug: string
  readonly name: string
}

interface ModelCatalogEntry {
  readonly key: string
  readonly displayName: string
  /** What a lawyer would use the model for. */
  readonly description: string
  /** One of the few models that are offered first. */
  readonly common: boolean
}

const entry = (key: string, displayName: string, description: string, common = true): ModelCatalogEntry => ({
  key,
  displayName,
  description,
  common
})

/** The models, in the order in which they are offered. */
const MODEL_CATALOG: ReadonlyArray<ModelCatalogEntry> = [
  entry("claude-opus-4-6", "Claude Opus 4.6", "复杂案情分析、长文书起草"),
  entry("gpt-5-6-sol", "GPT-5.6 Sol", "难题推理，综合能力最强"),
  entry("gpt-5-6-luna", "GPT-5.6 Luna", "速度与质量均衡"),
  entry("deepseek-v4-pro", "DeepSeek V4 Pro", "中文法律问答，性价比高"),
  entry("kimi-k3", "Kimi K3", "长材料阅读与梳理"),
  entry("deepseek-v4-flash", "DeepSeek V4 Flash", "简单问题，回得最快", false),
  entry("glm-5-2", "GLM-5.2", "日常问答", false),
  entry("glm-5-3", "GLM-5.3", "日常问答", false),
  entry("gemini-3-8-flash", "Gemini 3.8 Flash", "快速问答，能看图", false),
  entry("gpt-5-3-codex-spark", "GPT-5.3 Codex Spark", "表格计算与结构化整理", false)
]

const normalizeModelCatalogKey = (text: string): string =>
  text
    .trim()
    .toLowerCase()
    .replaceAll(/[._\s]+/g, "-")
    .replaceAll(/-+/g, "-")
    .replaceAll(/^-|-$/g, "")

const stripModelProviderPrefix = (text: string): string => {
  const trimmed = text.trim()
  return trimmed.slice(trimmed.lastIndexOf("/") + 1) || trimmed
}

const modelCatalogEntry = ({ name, slug }: NamedModel): ModelCatalogEntry | undefined => {
  for (const text of [slug, name, stripModelProviderPrefix(slug), stripModelProviderPrefix(name)]) {
    const key = normalizeModelCatalogKey(text)
    const found = MODEL_CATALOG.find((each) => each.key === key)
    if (found !== undefined) return found
  }
  return undefined
}

const FAMILIES = new Map([
  ["gpt", "GPT"],
  ["glm", "GLM"],
  ["deepseek", "DeepSeek"],
  ["kimi", "Kimi"],
  ["gemini", "Gemini"],
  ["claude", "Claude"],
  ["qwen", "Qwen"],
  ["llama", "Llama"],
  ["grok", "Grok"],
  ["mistral", "Mistral"],
  ["doubao", "Doubao"],
  ["ernie", "ERNIE"],
  ["hunyuan", "Hunyuan"],
  ["minimax", "MiniMax"]
])

const PLAIN_ID = /^[a-z0-9][a-z0-9._\- ]*$/

/** "gpt", "5", "6" become "gpt", "5.6". */
const withVersionsJoined = (pieces: ReadonlyArray<string>): ReadonlyArray<string> => {
  const joined: Array<string> = []
  for (const piece of pieces) {
    const before = joined.at(-1)
    if (before !== undefined && /^\d{1,2}(?:\.\d+)*$/.test(before) && /^\d{1,2}$/.test(piece)) {
      joined[joined.length - 1] = `${before}.${piece}`
    } else joined.push(piece)
  }
  return joined
}

const written = (piece: string): string => {
  const family = FAMILIES.get(piece.toLowerCase())
  if (family !== undefined) return family
  if (/^[a-z]\d/i.test(piece)) return piece.toUpperCase()
  return piece.charAt(0).toUpperCase() + piece.slice(1).toLowerCase()
}

const prettified = (id: string): string => {
  const [first = "", ...rest] = withVersionsJoined(id.split(/[-_\s]+/).filter((piece) => piece !== ""))
  const hasHyphen = /^(?:gpt|glm)$/i.test(first) && /^\d/.test(rest[0] ?? "")
  return [written(first), ...rest.map(written)].join(" ").replace(" ", hasHyphen ? "-" : " ")
}

/** A name that people can read, also for models that nobody has listed. */
export const modelDisplayLabel = (model: NamedModel): string => {
  const listed = modelCatalogEntry(model)
  if (listed !== undefined) return listed.displayName
  const name = stripModelProviderPrefix(model.name)
  if (name !== "" && !PLAIN_ID.test(name)) return name
  return prettified(name || stripModelProviderPrefix(model.slug)) || model.name
}

export const modelDescription = (model: NamedModel): string => modelCatalogEntry(model)?.description ?? ""

const MOST_COMMON_MODELS = 5

/** The few models that most people choose from, and whichever is the default. */
export const selectCommonModels = <
  Item extends { readonly isUnavailable?: boolean | undefined; readonly isDefault?: boolean | undefined }
>(
  items: ReadonlyArray<Item>,
  modelOf: (item: Item) => NamedModel
): ReadonlyArray<Item> => {
  const available = items.filter(({ isUnavailable }) => isUnavailable !== true)
  const placeOf = (item: Item) => {
    const listed = modelCatalogEntry(modelOf(item))
    return listed?.common === true ? MODEL_CATALOG.indexOf(listed) : -1
  }
  const common = available.filter((item) => placeOf(item) >= 0).toSorted((a, b) => placeOf(a) - placeOf(b))
  const byDefault = available.find(({ isDefault }) => isDefault === true)
  const chosen = byDefault === undefined || common.includes(byDefault) ? common : [byDefault, ...common]
  return chosen.slice(0, MOST_COMMON_MODELS)
}
