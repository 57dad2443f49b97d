import type { AskInput } from "../cards/ask/AskTextField"
import type { StewardDesk } from "../desk/stewardDesk"

/** What all rows of the chat need. All of them are drawn again when it changes, so it holds only what rarely does. */
export interface ChatHost {
  readonly desk: StewardDesk
  /** The midnight at which today began. */
  readonly now: number
  /** Called with the answer field that gets the focus, and with null when the field loses it. */
  readonly onInputFocus: (cardId: string, input: AskInput | null) => void
}
