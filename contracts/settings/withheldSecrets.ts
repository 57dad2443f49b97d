/**
 * Stands where a credential was withheld. An empty text would say that there is none.
 * Never send it to a computer, which would store it as the credential: leave an unchanged credential out of the patch.
 */
export const WITHHELD_SECRET = "[withheld]"

/** Credentials among the settings of agents and usage-limit sources, wherever they lie. */
const CREDENTIAL_KEYS: ReadonlySet<string> = new Set(["managementKey", "apiKey", "serverPassword"])

/** Deeper than any setting that means something, and far from where the stack would overflow. */
const MAX_DEPTH = 200

export type Entries = Readonly<Record<string, unknown>>

/** Dates, durations and the like hold no settings. */
export const isRecord = (value: unknown): value is Entries => {
  if (typeof value !== "object" || value === null) return false
  const prototype: unknown = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}

/** A record with changed values, or the record itself if nothing has changed. */
const mapRecord = (record: Entries, map: (value: unknown, key: string) => unknown): Entries => {
  const entries = Object.entries(record).map(([key, value]) => [key, map(value, key)] as const)
  return entries.every(([key, value]) => value === record[key]) ? record : Object.fromEntries(entries)
}

const mapList = (list: ReadonlyArray<unknown>, map: (value: unknown) => unknown): ReadonlyArray<unknown> => {
  const items = list.map(map)
  return items.every((item, index) => item === list[index]) ? list : items
}

const withhold = (value: unknown, depth: number): unknown => {
  // A driver's free-form settings may be nested without end. What is not searched is not kept.
  if (depth > MAX_DEPTH) return null
  if (Array.isArray(value)) return mapList(value, (item) => withhold(item, depth + 1))
  if (!isRecord(value)) return value
  if (value["sensitive"] === true && typeof value["value"] === "string") {
    return { ...value, value: "", valueRedacted: true }
  }
  return mapRecord(value, (entry, key) =>
    CREDENTIAL_KEYS.has(key) && typeof entry === "string"
      ? entry === ""
        ? entry
        : WITHHELD_SECRET
      : withhold(entry, depth + 1)
  )
}

/**
 * A configuration or settings document, decoded or as JSON, without the secrets in it. Store and log nothing else.
 * The result still tells which secrets are set.
 */
export const withholdSecrets = <Document>(document: Document): Document => withhold(document, 0) as Document

const restoreVariable = (variable: Entries, stored: Entries): Entries => {
  const { valueRedacted: _, ...rest } = variable
  return {
    ...rest,
    value: stored["value"],
    // A client that never saw the value cannot declare it harmless, which would make it visible.
    sensitive: stored["sensitive"] === true || rest["sensitive"] === true,
    ...(stored["valueRedacted"] === true ? { valueRedacted: true } : {})
  }
}

/** Variables are matched by name, other items by everything but their secrets. */
const isSameItem = (item: unknown, other: unknown): boolean => {
  if (!isRecord(item) || !isRecord(other)) return item === other
  if (typeof item["name"] === "string") return item["name"] === other["name"]
  return JSON.stringify(withhold(item, 0)) === JSON.stringify(withhold(other, 0))
}

const restore = (value: unknown, stored: unknown, depth: number): unknown => {
  // Nothing was withheld further down.
  if (value === stored || depth > MAX_DEPTH) return value
  if (Array.isArray(value)) {
    const candidates: Array<unknown> = Array.isArray(stored) ? [...stored] : []
    return mapList(value, (item) => {
      const index = candidates.findIndex((other) => isSameItem(item, other))
      // A name may occur twice: they are matched in order.
      return restore(item, index === -1 ? undefined : candidates.splice(index, 1)[0], depth + 1)
    })
  }
  if (!isRecord(value)) return value
  const before = isRecord(stored) ? stored : {}
  if (value["valueRedacted"] === true) {
    return typeof before["value"] === "string" ? restoreVariable(value, before) : value
  }
  return mapRecord(value, (entry, key) => {
    const known = Object.hasOwn(before, key) ? before[key] : undefined
    if (!CREDENTIAL_KEYS.has(key) || entry !== WITHHELD_SECRET) return restore(entry, known, depth + 1)
    return typeof known === "string" ? known : ""
  })
}

/**
 * The last step of every change to a settings document: a secret that comes back withheld keeps its stored value.
 * An empty credential still clears it.
 */
export const keepWithheldSecrets = <Document>(next: Document, stored: Document): Document =>
  restore(next, stored, 0) as Document
