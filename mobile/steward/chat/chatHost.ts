import type { AskInput } from "../cards/ask/AskTextField"
import type { StewardDesk } from "../desk/stewardDesk"

/** What the rows of the chat have in common. It changes rarely: with it, all of them are drawn anew. */
export interface ChatHost {
  readonly desk: StewardDesk
  /** The midnight at which today began. */
  readonly now: number
  /** Called with the answer field that gets the focus, and with null when the field loses it. */
  readonly onInputFocus: (cardId: string, input: AskInput | null) => void
}
