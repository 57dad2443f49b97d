import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import type { Capability } from "../computerKind.ts"

/** Commands that came with a capability: a computer without it has never heard of them. */
const COMMAND_CAPABILITIES: Readonly<Partial<Record<string, Capability>>> = {
  "thread.pin.reorder": "threadPinReorder",
  "thread.active.reorder": "threadActiveReorder"
}

export const isCommandOffered = (
  command: ClientOrchestrationCommand,
  capabilities: ExecutionEnvironmentCapabilities
): boolean => {
  const capability =
    command.type === "thread.meta.update" && command.regenerateTitle === true
      ? "threadTitleRegeneration"
      : COMMAND_CAPABILITIES[command.type]
  return capability === undefined || Boolean(capabilities[capability])
}
