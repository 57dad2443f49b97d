import type { ToolLifecycleItemType } from "@quarnix/contracts/providers/toolActivity"
import { fieldsOf, trimmed } from "@quarnix/shared/jsonFields"
import { collectPaths } from "./changedFiles"
import { collapsed } from "./collapsed"
import {
  extractToolCommand,
  formatCommandValue,
  normalizeCommandValue,
  stripTrailingExitCode
} from "./commandLine"

interface ToolActivity {
  readonly title?: string | undefined
  readonly detail?: string | undefined
  /** Used if there is no title. */
  readonly fallbackSummary?: string | undefined
  readonly data?: unknown
  readonly itemType?: ToolLifecycleItemType | undefined
}

interface ToolActivitySummary {
  /** Names the step in the words of agents, which `chineseStepLabel` translates. */
  readonly summary: string
  readonly detail?: string
}

const commandOf = (data: unknown, title: string): string | undefined => {
  const { args, command, executable } = fieldsOf(fieldsOf(data)["rawInput"])
  const known = extractToolCommand({ data }).command ?? normalizeCommandValue(command)
  if (known !== null) return known
  const program = trimmed(executable)
  if (program !== undefined) return [program, formatCommandValue(args) ?? ""].join(" ").trim()
  return trimmed(/`([^`]*)`/.exec(title)?.[1])
}

const PLACES_KEYS = ["locations", "item", "input", "result", "rawInput", "data", "changes"]

/** Tells paths from other values, as some tools have a "filename" that is none. */
const PATH_LIKE = /[\\/]|^\.|\.[a-z\d]{1,12}$/i

const pathOf = (data: unknown) => collectPaths(data, PLACES_KEYS).find((path) => PATH_LIKE.test(path))

const searchedFor = (data: unknown) => {
  const { pattern, query, searchTerm } = fieldsOf(fieldsOf(data)["rawInput"])
  return trimmed(query) ?? trimmed(pattern) ?? trimmed(searchTerm)
}

const FILE_CHANGES: ReadonlyArray<string> = ["edit", "move", "delete", "write"]

/** Reduces a text to what it says, to compare two: "Read file completed" says no more than "read  file". */
const gist = (text: string) =>
  collapsed(text)
    .replace(/ (?:completed?|started)$/i, "")
    .toLowerCase()

/** A step of any agent in one line, and what it was about where that is known. */
export const deriveToolActivityPresentation = (activity: ToolActivity): ToolActivitySummary => {
  const { data, itemType } = activity
  const title = trimmed(activity.title) ?? ""
  const name = title.toLowerCase()
  const kind = trimmed(fieldsOf(data)["kind"])?.toLowerCase() ?? ""
  const told = (summary: string, detail: string | undefined) => ({ summary, ...(detail && { detail }) })

  if (itemType === "command_execution" || kind === "execute" || name === "terminal") {
    return told("Ran command", commandOf(data, title))
  }
  if (kind === "read" || name === "read file") return told("Read file", pathOf(data))
  if (itemType === "file_change" || FILE_CHANGES.includes(kind)) return told("Changed files", pathOf(data))
  if (itemType === "web_search" || kind === "search" || name === "find" || name === "grep") {
    return told("Searched files", searchedFor(data))
  }
  const fallback = trimmed(activity.fallbackSummary) ?? "Tool"
  const detail = stripTrailingExitCode(activity.detail ?? "").output ?? ""
  const isRepeated = [title, fallback].some((text) => gist(text) === gist(detail))
  return told(title || fallback, isRepeated ? undefined : detail)
}
