import { isJsonObject, type JsonObject, trimmed } from "@quarnix/shared/jsonFields"

export type VeskoraRisk = "low" | "medium" | "high"

export interface VeskoraWebResult {
  readonly title: string
  readonly url: string
  readonly engine?: string
}

interface VeskoraContextResource {
  readonly kind: string
  readonly label: string
  readonly chars?: number
}

/** What the desktop program says about an activity, in words for the user. Fields that are not valid are left out. */
export interface VeskoraActivityMeta {
  readonly kind: "tool" | "thought" | "context" | "compaction"
  readonly toolName?: string
  readonly label?: string
  readonly risk?: VeskoraRisk
  readonly status?: string
  readonly webResults?: ReadonlyArray<VeskoraWebResult>
  readonly resources?: ReadonlyArray<VeskoraContextResource>
  readonly progress?: { readonly done: number; readonly total: number; readonly label?: string }
  readonly seconds?: number
  readonly summary?: string
  readonly coveredCount?: number
}

const KINDS: ReadonlyArray<unknown> = ["tool", "thought", "context", "compaction"]
const RISKS: ReadonlyArray<unknown> = ["low", "medium", "high"]
const MOST_WEB_RESULTS = 20

/** An object with this one field, or an empty one if the field holds no text. */
const text = <Name extends string>(fields: JsonObject, name: Name) => {
  const value = trimmed(fields[name])
  return (value === undefined ? {} : { [name]: value }) as { readonly [_ in Name]?: string }
}
const figure = <Name extends string>(fields: JsonObject, name: Name) =>
  (Number.isFinite(fields[name]) ? { [name]: fields[name] } : {}) as { readonly [_ in Name]?: number }

const webResultsFrom = (items: ReadonlyArray<unknown>) => {
  const results: Array<VeskoraWebResult> = []
  for (const item of items) {
    if (results.length === MOST_WEB_RESULTS) break
    if (!isJsonObject(item)) continue
    const { title, url } = { ...text(item, "title"), ...text(item, "url") }
    if (title !== undefined && url !== undefined && /^https?:\/\//i.test(url)) {
      results.push({ title, url, ...text(item, "engine") })
    }
  }
  return results
}

const resourceFrom = (item: unknown): ReadonlyArray<VeskoraContextResource> => {
  if (!isJsonObject(item)) return []
  const { kind, label } = { ...text(item, "kind"), ...text(item, "label") }
  return kind === undefined || label === undefined ? [] : [{ kind, label, ...figure(item, "chars") }]
}

const progressFrom = (value: unknown) => {
  if (!isJsonObject(value)) return {}
  const { done, total } = { ...figure(value, "done"), ...figure(value, "total") }
  return done === undefined || total === undefined
    ? {}
    : { progress: { done, total, ...text(value, "label") } }
}

export const parseVeskoraActivityMeta = (value: unknown): VeskoraActivityMeta | null => {
  if (!isJsonObject(value) || !KINDS.includes(value["kind"])) return null
  const { resources, risk, webResults } = value
  return {
    kind: value["kind"] as VeskoraActivityMeta["kind"],
    ...text(value, "toolName"),
    ...text(value, "label"),
    ...(RISKS.includes(risk) && { risk: risk as VeskoraRisk }),
    ...text(value, "status"),
    ...(Array.isArray(webResults) && { webResults: webResultsFrom(webResults) }),
    ...(Array.isArray(resources) && { resources: resources.flatMap(resourceFrom) }),
    ...progressFrom(value["progress"]),
    ...figure(value, "seconds"),
    ...text(value, "summary"),
    ...figure(value, "coveredCount")
  }
}
