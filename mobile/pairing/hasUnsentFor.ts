import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { offlineCommandsAtom } from "../mailbox/commands/offlineCommands"
import { flattenQueuedThreadMessages } from "../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../outbox/queue/threadOutboxManager"

/** Whether something waits for one of these computers, and would go with it: to agents, to the steward, or decisions. */
export const hasUnsentFor = (computers: ReadonlyArray<{ readonly environmentId: EnvironmentId }>): boolean =>
  [
    ...flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom)),
    ...appAtomRegistry.get(offlineCommandsAtom)
  ].some((waiting) => computers.some(({ environmentId }) => environmentId === waiting.environmentId))
