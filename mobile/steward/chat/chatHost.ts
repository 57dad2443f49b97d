import type { AskInput } from "../cards/ask/AskTextField"
import type { StewardDesk } from "../desk/stewardDesk"

/** What the rows of the chat have in common. It changes rarely: with it, all of them are drawn anew. */
export interface ChatHost {
  readonly desk: StewardDesk
  /** Some moment of today. */
  readonly now: number
  /** With the field into which an answer is written. */
  readonly onInputFocus: (cardId: string, input: AskInput | null) => void
}
