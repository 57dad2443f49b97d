import * as Atom from "effect/reactivity/Atom"
import {
  supportsAssistant,
  supportsAssistantActions,
  supportsAssistantV2
} from "../../connection/computers/assistantSupport"
import { tabEnvironmentsAtom } from "../../connection/computers/tabEnvironments"
import { serverEnvironment } from "../../connection/environmentServers"
import { takesCommandsAsleepAtom } from "../../mailbox/commands/sleepingComputers"

interface AssistantComputer {
  readonly environmentId: string
  readonly label: string
  /** True if the computer takes decisions while it is away. */
  readonly offlineSync: boolean
  /** True if the computer's steward can be asked right now. */
  readonly canFetch: boolean
  /** True if the computer will be connected in a moment, or is connected and about to say what it can do. */
  readonly isComing: boolean
  /** True if the computer is connected, and from a time before there were stewards. */
  readonly isTooOld: boolean
  readonly actions: boolean
  readonly v2: boolean
}

/** All computers with what their stewards can do, in the order in which the app lists them. */
export const assistantComputersAtom = Atom.make((get): ReadonlyArray<AssistantComputer> => {
  const { environments } = get(tabEnvironmentsAtom)
  return environments.map(({ connectionState, environmentId, isComing = false, label }) => {
    const capabilities = get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities
    return {
      environmentId,
      label: label || "电脑",
      offlineSync: get(takesCommandsAsleepAtom(environmentId)),
      canFetch: connectionState === "connected" && supportsAssistant(capabilities),
      isComing: isComing || (connectionState === "connected" && capabilities === undefined),
      isTooOld:
        connectionState === "connected" && capabilities !== undefined && !supportsAssistant(capabilities),
      actions: supportsAssistantActions(capabilities),
      v2: supportsAssistantV2(capabilities)
    }
  })
}).pipe(Atom.withLabel("mobile:assistant-computers"))

/**
 * Whose steward a screen shows: the one it already shows, else the first that can be asked and has said something, else
 * the first that has.
 */
export const pickAssistantComputer = (
  computers: ReadonlyArray<AssistantComputer>,
  { has, shown }: { readonly has: (environmentId: string) => boolean; readonly shown: string | null }
): AssistantComputer | null => {
  const inOrder = [
    ...computers.filter(({ canFetch }) => canFetch),
    ...computers.filter(({ canFetch }) => !canFetch)
  ]
  return (
    computers.find(({ environmentId }) => environmentId === shown) ??
    inOrder.find(({ environmentId }) => has(environmentId)) ??
    inOrder.find(({ canFetch }) => canFetch) ??
    null
  )
}
