import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import {
  enqueueStalePromptRequest,
  findStaleSameNameComputers,
  staleComputerAlertCopy,
  type StalePromptRequest
} from "../connection/computers/computerNames"
import { fullComputerName } from "../connection/computers/environments"
import { remoteEnvironments, savedConnectionsByIdAtom } from "../connection/computers/savedConnections"
import { environmentCatalog } from "../connection/environmentCatalog"
import { showAlert } from "../platform/screen/alerts"
import { lostWithComputer } from "./lostWithComputer"

// After each pairing the user is asked whether older entries of the same name may go, once the screen that paired has
// closed.

type Queue = ReadonlyArray<StalePromptRequest>

const queueAtom = Atom.make<Queue>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:pending-stale-computer-prompts")
)

export const usePendingStaleComputerPrompts = (): Queue => useAtomValue(queueAtom)

const phaseOf = (environmentId: EnvironmentId) =>
  appAtomRegistry.get(remoteEnvironments.runtimeStateAtom(environmentId))?.connectionState

export const enqueueStaleComputerPrompt = (environmentId: EnvironmentId, label?: string): void => {
  const saved = [...appAtomRegistry.get(savedConnectionsByIdAtom).keys()]
  const awake = new Set(saved.filter((id) => phaseOf(id) === "connected"))
  appAtomRegistry.update(queueAtom, (queue) =>
    enqueueStalePromptRequest(queue, { environmentId, label, awake })
  )
}

export const drainStaleComputerPrompts = (): Queue => {
  const queue = appAtomRegistry.get(queueAtom)
  if (queue.length > 0) appAtomRegistry.set(queueAtom, [])
  return queue
}

const askWhetherToRemove = async (environmentId: EnvironmentId): Promise<boolean> => {
  const { message, title } = staleComputerAlertCopy(
    fullComputerName(environmentId),
    await lostWithComputer(environmentId)
  )
  return new Promise((resolve) =>
    showAlert(title, message, [
      { text: "保留", style: "cancel", onPress: () => resolve(false) },
      { text: "移除", style: "destructive", onPress: () => resolve(true) }
    ])
  )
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

/** Offers to remove the older entries of a newly paired computer, each by itself: one may be old and the next asleep. */
export const promptRemoveStaleSameNameComputers = async ({
  awake,
  environmentId,
  label
}: StalePromptRequest): Promise<void> => {
  const name = label ?? (await savedName(environmentId))
  if (name === undefined) return
  const candidates = [...appAtomRegistry.get(savedConnectionsByIdAtom)]
    .filter(([id]) => !awake.has(id))
    .map(([id, { environmentLabel }]) => ({ environmentId: id, label: environmentLabel, phase: phaseOf(id) }))
  for (const { environmentId: stale } of findStaleSameNameComputers(candidates, environmentId, name)) {
    if (!(await askWhetherToRemove(stale))) continue
    // The computer was only slow to connect. Removing it would also delete everything that waits to be sent to it.
    if (phaseOf(stale) === "connected") continue
    await runAtomCommand(appAtomRegistry, environmentCatalog.remove, stale, { label: "environment remove" })
  }
}
