import type { AskInput } from "../cards/ask/AskTextField"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import type { StewardBriefLink } from "../messages/stewardBlocks"
import type { AssistantActionPolicy } from "../rules/cardActions"
import type { AskedSteward } from "./pressing"

/** What the rows of the chat have in common. It changes rarely: with it, all of them are drawn anew. */
export interface ChatHost {
  readonly steward: AskedSteward
  /** Some moment of today. */
  readonly now: number
  readonly policy: AssistantActionPolicy
  /** By the id of a case, what it is about. */
  readonly causes: Readonly<Record<string, string | null>>
  /** Absent where only one case is shown. */
  readonly onFocusProject?: ((projectId: string) => void) | undefined
  readonly onSend: (text: string) => void
  readonly onToggleMessage: (messageId: string) => void
  readonly onToggleSnoozed: () => void
  readonly onBriefAction: (link: StewardBriefLink) => void
  /** Opens the list of all cases. */
  readonly onPickCase: (card: VeskoraAssistantCard) => void
  /** With the field into which an answer is written. */
  readonly onInputFocus: (cardId: string, input: AskInput | null) => void
  readonly onRetry: () => void
  readonly onStop: () => void
  readonly onLeaveCase: () => void
  /** Absent where there are none to choose from. */
  readonly onOpenPrompts: () => void
}
