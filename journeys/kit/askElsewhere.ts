import { randomUUID } from "node:crypto"
import { Phone } from "../../sandbox/computers/phone.testing.ts"
import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import { consoleOf } from "./sandboxConsole.ts"

/** Asks an agent of the office's computer something on another phone of the same lawyer. */
export const askElsewhere = async (sandbox: SandboxReady, threadId: string, text: string): Promise<void> => {
  const other = await Phone.pair(await consoleOf(sandbox).newPairingLink(sandbox.computers[0]!))
  const socket = await other.connect()
  await socket.call("orchestration.dispatchCommand", {
    type: "thread.turn.start",
    commandId: randomUUID(),
    threadId,
    message: { messageId: randomUUID(), role: "user", text, attachments: [] },
    runtimeMode: "full-access",
    interactionMode: "default",
    createdAt: new Date().toISOString()
  })
  socket.close()
}
