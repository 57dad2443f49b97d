import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { type AtomCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { succeededOrAlert } from "./succeededOrAlert"

export type ThreadCommand<Input, A, E> = AtomCommand<
  { readonly environmentId: EnvironmentId; readonly input: Input },
  A,
  E
>

/** Sends a command to the computer of a conversation. */
export const commandThread = <Input extends { readonly threadId: ThreadId }, A, E>(
  { environmentId, threadId }: ScopedThreadRef,
  command: ThreadCommand<Input, A, E>,
  asked: Omit<Input, "threadId">
) => {
  const input = { ...asked, threadId } as unknown as Input
  return runAtomCommand(appAtomRegistry, command, { environmentId, input }, { reportFailure: false })
}

/** Asks the computer of a conversation for something, and tells the user if it comes to nothing. */
export const askThread = async <Input extends { readonly threadId: ThreadId }, A, E>(
  thread: ScopedThreadRef,
  command: ThreadCommand<Input, A, E>,
  asked: Omit<Input, "threadId">,
  title: string,
  otherwise = "请稍后再试。"
): Promise<boolean> => succeededOrAlert(await commandThread(thread, command, asked), title, otherwise)
