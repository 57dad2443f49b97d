import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"

type Capabilities = Pick<ExecutionEnvironmentCapabilities, "veskoraAssistant"> | null | undefined

const versionOf = (capabilities: Capabilities): number => capabilities?.veskoraAssistant?.version ?? 0

export const supportsAssistant = (capabilities: Capabilities): boolean => versionOf(capabilities) >= 1

/** Whether the cards of a computer may be decided from a phone. */
export const supportsAssistantActions = (capabilities: Capabilities): boolean =>
  supportsAssistant(capabilities) && capabilities?.veskoraAssistant?.actions === true

/** Whether the steward of a computer can be talked to. */
export const supportsAssistantV2 = (capabilities: Capabilities): boolean => versionOf(capabilities) >= 2
