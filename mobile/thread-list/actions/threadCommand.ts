import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { type AtomCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { succeededOrAlert } from "../../connection/succeededOrAlert"
import { showAlert } from "../../platform/screen/alerts"
import { haptics } from "../../platform/screen/haptics"

/** Lets the user feel that the press counted. A phone without haptics is no failure. */
export const tap = (): void => void haptics.impact("light").catch(() => undefined)

/** Says why nothing is done. Always false. */
export const refuse = (title: string, reason: string): false => {
  showAlert(title, reason, [{ text: "知道了" }])
  return false
}

/** Asks the computer of a conversation for a change of it, and tells the user if it comes to nothing. */
export const ask = async <Input extends { readonly threadId: ThreadId }, A, E>(
  { environmentId, id }: ScopedThreadShell,
  command: AtomCommand<{ readonly environmentId: EnvironmentId; readonly input: Input }, A, E>,
  asked: Omit<Input, "threadId">,
  title: string,
  otherwise: string
): Promise<boolean> => {
  const input = { ...asked, threadId: id } as unknown as Input
  const result = await runAtomCommand(
    appAtomRegistry,
    command,
    { environmentId, input },
    { reportFailure: false }
  )
  return succeededOrAlert(result, title, otherwise)
}
