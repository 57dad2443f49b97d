import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ThreadId } from "@quarnix/contracts/identifiers"
import { askThread, type ThreadCommand } from "../../connection/askThread"
import { showAlert } from "../../platform/screen/alerts"
import { haptics } from "../../platform/screen/haptics"

/** Lets the user feel that the press counted. A phone without haptics is no failure. */
export const tap = (): void => void haptics.impact("light").catch(() => undefined)

/** Says why nothing is done. Always false. */
export const refuse = (title: string, reason: string): false => {
  showAlert(title, reason)
  return false
}

/** `askThread` for a row of the list. */
export const ask = <Input extends { readonly threadId: ThreadId }, A, E>(
  { environmentId, id }: ScopedThreadShell,
  command: ThreadCommand<Input, A, E>,
  asked: Omit<Input, "threadId">,
  title: string,
  otherwise?: string
): Promise<boolean> => askThread({ environmentId, threadId: id }, command, asked, title, otherwise)
