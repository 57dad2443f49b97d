import type { ToolActivityIcon } from "@quarnix/contracts/providers/toolActivity"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import type { ThreadFeedActivity, WorkRowIcon } from "../entries/feedActivity"
import { veskoraRowSymbol } from "../rows/productSymbols"
import type { WorkToggleRow } from "../rows/threadFeedRow"
import type { ToolGroupSummaryKind } from "../rows/toolGroups"
import { resolveWorkEntryToolPresentation, type WorkEntryToolPresentation } from "../worklog/productTools"

/** A symbol, or one of the marks that tools of the product bring. */
export type WorkIcon = SymbolName | WorkEntryToolPresentation["icon"]

const EYE = { ios: "eye", android: "visibility" } as const
const EDIT = { ios: "square.and.pencil", android: "edit" } as const
const COMMAND = { ios: "terminal", android: "terminal" } as const
const COMPUTER = { ios: "desktopcomputer", android: "desktop_windows" } as const
const GLOBE = { ios: "globe", android: "public" } as const
const WRENCH = { android: "build" } as const
const AGENT = { ios: "sparkles", android: "auto_awesome" } as const
const BOLT = { android: "bolt" } as const
const HAMMER = { android: "construction" } as const
const PULL_REQUEST = "arrow.triangle.pull"

const ROW_ICONS: Readonly<Record<WorkRowIcon, SymbolName>> = {
  agent: AGENT,
  alert: { ios: "exclamationmark.triangle", android: "error" },
  browser: { ios: "safari", android: "public" },
  check: { ios: "checkmark", android: "check" },
  command: COMMAND,
  computer: COMPUTER,
  edit: EDIT,
  eye: EYE,
  globe: GLOBE,
  hammer: HAMMER,
  message: { android: "chat_bubble" },
  warning: { ios: "xmark", android: "close" },
  wrench: WRENCH,
  zap: BOLT
}

const GROUP_ICONS: Readonly<Record<ToolGroupSummaryKind, SymbolName>> = {
  "pull-request": PULL_REQUEST,
  "link-pr": PULL_REQUEST,
  "unlink-pr": PULL_REQUEST,
  "list-prs": PULL_REQUEST,
  read: EYE,
  edit: EDIT,
  command: COMMAND,
  device: COMPUTER,
  browser: GLOBE,
  search: GLOBE,
  "code-search": "magnifyingglass",
  other: WRENCH,
  "agent-tool": AGENT,
  "tone-tool": BOLT,
  "dynamic-tool": HAMMER,
  update: HAMMER,
  mixed: HAMMER
}

const TOOL_MARKS: ReadonlyMap<unknown, SymbolName> = new Map<unknown, SymbolName>([
  ["pull-request", PULL_REQUEST],
  ["browser", GLOBE],
  ["device", COMPUTER]
])

export const symbolOf = (icon: WorkIcon): SymbolName => TOOL_MARKS.get(icon) ?? (icon as SymbolName)

export interface RowIcons {
  readonly icon: WorkIcon
  /** The tool's own picture, shown in place of the icon once it is there. */
  readonly toolIcon: ToolActivityIcon | undefined
}

export const workRowIcons = (row: ThreadFeedActivity): RowIcons => {
  const { toolIcon, toolSource } = row.workEntry
  return {
    icon:
      veskoraRowSymbol(row) ?? resolveWorkEntryToolPresentation(row.workEntry)?.icon ?? ROW_ICONS[row.icon],
    toolIcon: toolIcon ?? toolSource?.icon
  }
}

/** Where the tool has a picture of its own, no colour tells that the step has failed. */
export const needsFailureMark = (row: ThreadFeedActivity): boolean =>
  row.status === "failure" && workRowIcons(row).toolIcon !== undefined

export const workGroupIcons = (row: WorkToggleRow): RowIcons => {
  const { summaryKind, summaryToolIcon, toolIcon, toolSurface, veskoraSymbol } = row
  const fallback = toolSurface === undefined ? GROUP_ICONS[summaryKind] : ROW_ICONS[toolSurface]
  return { icon: veskoraSymbol ?? summaryToolIcon ?? fallback, toolIcon }
}
