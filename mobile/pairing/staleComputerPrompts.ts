import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import {
  type ComputerCandidate,
  enqueueStalePromptRequest,
  findStaleSameNameComputers,
  staleComputersAlertCopy,
  type StalePromptRequest
} from "../connection/computers/computerNames"
import { remoteEnvironments, savedConnectionsByIdAtom } from "../connection/computers/savedConnections"
import { environmentCatalog } from "../connection/environmentCatalog"
import { showAlert } from "../platform/screen/alerts"
import { hasUnsentFor } from "./hasUnsentFor"

// After each pairing the user is asked whether older entries of the same name may go, once the screen that paired has
// closed.

type Queue = ReadonlyArray<StalePromptRequest>

const queueAtom = Atom.make<Queue>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:pending-stale-computer-prompts")
)

export const usePendingStaleComputerPrompts = (): Queue => useAtomValue(queueAtom)

export const enqueueStaleComputerPrompt = (environmentId: EnvironmentId, label?: string): void =>
  appAtomRegistry.update(queueAtom, (queue) => enqueueStalePromptRequest(queue, { environmentId, label }))

export const drainStaleComputerPrompts = (): Queue => {
  const queue = appAtomRegistry.get(queueAtom)
  if (queue.length > 0) appAtomRegistry.set(queueAtom, [])
  return queue
}

const showStaleComputersAlert = (
  computers: ReadonlyArray<ComputerCandidate>,
  remove: (environmentId: EnvironmentId) => void
): void => {
  if (computers.length === 0) return
  const { message, title } = staleComputersAlertCopy(computers, hasUnsentFor(computers))
  showAlert(title, message, [
    { text: "保留", style: "cancel" },
    {
      text: "移除",
      style: "destructive",
      onPress: () => {
        for (const { environmentId } of computers) remove(environmentId)
      }
    }
  ])
}

/** A computer that was just paired may take a moment to show up among the saved ones. */
const NAME_READS = 10
const NAME_READ_PAUSE_MS = 200

const savedName = async (environmentId: EnvironmentId): Promise<string | undefined> => {
  for (let reads = 0; reads < NAME_READS; reads++) {
    const name = appAtomRegistry.get(savedConnectionsByIdAtom).get(environmentId)?.environmentLabel
    if (name) return name
    await new Promise((resolve) => setTimeout(resolve, NAME_READ_PAUSE_MS))
  }
  return undefined
}

const phaseOf = (environmentId: EnvironmentId) =>
  appAtomRegistry.get(remoteEnvironments.runtimeStateAtom(environmentId))?.connectionState

/** Offers to remove the older entries of a newly paired computer. */
export const promptRemoveStaleSameNameComputers = async (
  environmentId: EnvironmentId,
  label?: string
): Promise<void> => {
  const name = label ?? (await savedName(environmentId))
  if (name === undefined) return
  const candidates = [...appAtomRegistry.get(savedConnectionsByIdAtom)].map(([id, { environmentLabel }]) => ({
    environmentId: id,
    label: environmentLabel,
    phase: phaseOf(id)
  }))
  showStaleComputersAlert(findStaleSameNameComputers(candidates, environmentId, name), (stale) => {
    // It was only slow: with it would go all that waits for it.
    if (phaseOf(stale) === "connected") return
    void runAtomCommand(appAtomRegistry, environmentCatalog.remove, stale, { label: "environment remove" })
  })
}
