import { AskRow, ConfirmRow, DoingRow, NoticesRow, ReceiptRow } from "./CardRows"
import type { ChatHost } from "./chatHost"
import type { ChatRow } from "./chatRows"
import { BrokenRow, LeadRow, PlaysRow, ScopeRow, SnoozedRow, StewardThinkingPill } from "./SmallRows"
import { StewardChatMessageItem } from "./StewardChatMessageItem"

/** One row of the chat, drawn by its kind. */
export function StewardChatRow({ host, row }: { readonly host: ChatHost; readonly row: ChatRow }) {
  switch (row.kind) {
    case "message":
      return (
        <StewardChatMessageItem
          row={row}
          now={host.now}
          onToggleExpand={host.onToggleMessage}
          onBriefAction={host.onBriefAction}
          onChoiceSelect={host.onSend}
        />
      )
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
      return <ScopeRow host={host} row={row} />
    case "lead":
      return <LeadRow row={row} />
    case "snoozed":
      return <SnoozedRow host={host} row={row} />
    case "thinking":
      return <StewardThinkingPill host={host} row={row} />
    case "broken":
      return <BrokenRow host={host} row={row} />
    case "plays":
      return <PlaysRow host={host} row={row} />
  }
}
