import { trimmed } from "@quarnix/shared/jsonFields"
import { relativeTime } from "../theme/time/relativeTime"
import { type RowEnds, rowEnds } from "./rowEnds"
import { isToolKey, type ToolKey } from "./toolCatalogue"

/** One remembered use of a tool. */
export interface RecentToolEntry {
  readonly tool: ToolKey
  readonly title: string
  readonly detail: string | null
  /** The case that the result went into. */
  readonly projectTitle: string | null
  /** The moment of the use in ISO 8601. */
  readonly at: string
}

/** How many uses are remembered. */
const RECENT_TOOLS_LIMIT = 5

/** How many of them the tools tab has room for. */
const RECENT_TOOLS_DISPLAY_LIMIT = 2

const textOrNull = (value: unknown) => trimmed(value) ?? null

/** Newest first, and of equal uses only the newest. */
const normalizeRecentTools = (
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

export const appendRecentTool = (
  list: ReadonlyArray<RecentToolEntry>,
  entry: RecentToolEntry,
  limit = RECENT_TOOLS_LIMIT
): ReadonlyArray<RecentToolEntry> => normalizeRecentTools([entry, ...list], limit)

export const selectDisplayedRecentTools = (
  list: ReadonlyArray<RecentToolEntry>,
  limit = RECENT_TOOLS_DISPLAY_LIMIT
): ReadonlyArray<RecentToolEntry> => normalizeRecentTools(list, limit)

export const formatPdfRecentTitle = (pageCount: number): string =>
  `拍卷转 PDF · ${Number.isFinite(pageCount) ? Math.max(1, Math.round(pageCount)) : 1} 页`

export const formatCalculatorRecentEntry = ({
  sceneTitle,
  primary,
  summary
}: {
  readonly sceneTitle: string
  /** Several values are separated by "；". */
  readonly primary: string
  readonly summary?: string | null
}): Pick<RecentToolEntry, "title" | "detail"> => {
  const values = primary.split("；").flatMap((value) => textOrNull(value) ?? [])
  const title = sceneTitle.trim()
  return {
    title: values.length === 0 ? title : `${title} · ${values.join("，")}`,
    detail: textOrNull(summary)
  }
}

/** The second line of an entry: where the result went or what it was about, and how long ago. */
export const formatRecentToolMeta = ({ at, detail, projectTitle }: RecentToolEntry, now: number): RowEnds =>
  rowEnds(projectTitle ?? detail, relativeTime(at, now))
