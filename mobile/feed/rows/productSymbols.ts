import type { SymbolName } from "../../theme/icons/symbolIcons"
import type { ThreadFeedActivity } from "../entries/feedActivity"
import type { VeskoraActivityMeta } from "../worklog/activityMeta"

const SYMBOLS: ReadonlyMap<string, SymbolName> = new Map<string, SymbolName>([
  ["case.get_status", "info.circle"],
  ["case.read_profile", "folder"],
  ["case.list_evidence", "checklist"],
  ["case.list_materials", "doc.text"],
  ["case.read_material", "doc.text"],
  ["skill.load", "wand.and.stars"],
  ["artifact.create_draft", "doc.badge.plus"],
  ["agent.submit_work_product", "doc.badge.plus"],
  ["calendar.create_event", "calendar"],
  ["user.ask_choice", "questionmark.bubble"],
  ["profile.remember", "person"],
  ["agent.propose_plan", "list.bullet.rectangle"],
  ["agent.dispatch_work_order", "person.2"],
  ["law.get_article", "book"],
  ["law.search_article", "book"],
  ["web.search", "magnifyingglass"],
  ["web.read_page", "globe"],
  ["attachment.ocr", "text.viewfinder"]
])

const veskoraActivitySymbol = ({ kind, toolName = "" }: VeskoraActivityMeta): SymbolName | null => {
  switch (kind) {
    case "thought":
      return "brain"
    case "context":
      return "paperclip"
    case "compaction":
      return null
    case "tool":
      return toolName.startsWith("mcp:") ? "puzzlepiece" : (SYMBOLS.get(toolName) ?? null)
  }
}

export const veskoraRowSymbol = ({ workEntry: { veskora } }: ThreadFeedActivity): SymbolName | null =>
  veskora === undefined ? null : veskoraActivitySymbol(veskora)
