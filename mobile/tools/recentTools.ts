import { isToolKey, type ToolKey } from "./toolKeys"

/** One remembered use of a tool. */
export interface RecentToolEntry {
  readonly tool: ToolKey
  readonly title: string
  readonly detail: string | null
  /** The case that the result went into. */
  readonly projectTitle: string | null
  /** ISO 8601. */
  readonly at: string
}

export const RECENT_TOOLS_LIMIT = 5

const textOrNull = (value: unknown) =>
  typeof value === "string" && value.trim() !== "" ? value.trim() : null

/** Newest first, and of equal uses only the newest. */
export const normalizeRecentTools = (
  entries: ReadonlyArray<RecentToolEntry>,
  limit = RECENT_TOOLS_LIMIT
): ReadonlyArray<RecentToolEntry> => {
  const seen = new Set<string>()
  return entries
    .map(({ at, detail, projectTitle, title, tool }) => ({
      tool,
      title: title.trim(),
      detail: textOrNull(detail),
      projectTitle: textOrNull(projectTitle),
      at: at.trim()
    }))
    .filter(({ at, title, tool }) => isToolKey(tool) && title !== "" && !Number.isNaN(Date.parse(at)))
    .toSorted((a, b) => Date.parse(b.at) - Date.parse(a.at))
    .filter(({ title, tool }) => {
      const key = `${tool}\0${title}`
      return !seen.has(key) && seen.add(key)
    })
    .slice(0, Math.max(0, Math.floor(limit)))
}

/** A valid list, whatever was stored. */
export const sanitizeRecentTools = (
  value: unknown,
  limit = RECENT_TOOLS_LIMIT
): ReadonlyArray<RecentToolEntry> => {
  if (!Array.isArray(value)) return []
  const entries = value.flatMap((entry: Partial<RecentToolEntry> | null) =>
    typeof entry === "object" && typeof entry?.title === "string" && typeof entry.at === "string"
      ? [entry as RecentToolEntry]
      : []
  )
  return normalizeRecentTools(entries, limit)
}
