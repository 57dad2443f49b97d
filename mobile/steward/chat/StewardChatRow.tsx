import { AskRow, ConfirmRow, DoingRow, NoticesRow, ReceiptRow } from "./CardRows"
import type { ChatHost } from "./chatHost"
import type { ChatRow } from "./chatRows"
import {
  BrokenRow,
  LeadRow,
  LeftOutRow,
  PlaysRow,
  ScopeRow,
  SnoozedRow,
  StewardThinkingPill
} from "./SmallRows"
import { StewardChatMessageItem } from "./StewardChatMessageItem"

/** One row of the chat, drawn by its kind. */
export function StewardChatRow({ host, row }: { readonly host: ChatHost; readonly row: ChatRow }) {
  switch (row.kind) {
    case "message":
      return <StewardChatMessageItem desk={host.desk} row={row} now={host.now} />
    case "ask":
      return <AskRow card={row.card} host={host} />
    case "confirm":
      return <ConfirmRow card={row.card} host={host} />
    case "doing":
      return <DoingRow card={row.card} host={host} isQueued={row.isQueued} />
    case "receipt":
      return <ReceiptRow card={row.card} host={host} />
    case "info_group":
      return <NoticesRow cards={row.cards} host={host} />
    case "scope":
      return <ScopeRow desk={host.desk} row={row} />
    case "lead":
      return <LeadRow row={row} />
    case "snoozed":
      return <SnoozedRow desk={host.desk} row={row} />
    case "left_out":
      return <LeftOutRow row={row} />
    case "thinking":
      return <StewardThinkingPill desk={host.desk} row={row} />
    case "broken":
      return <BrokenRow desk={host.desk} row={row} />
    case "plays":
      return <PlaysRow desk={host.desk} row={row} />
  }
}
