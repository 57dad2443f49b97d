import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { useEffect } from "react"
import { environmentServerConfigsAtom } from "../connection/environmentServers"
import {
  changedNames,
  type ComputerNames,
  shouldFollowComputerName
} from "../connection/computers/computerNames"
import { updateBearerConnection } from "./pairingCommands"
import { savedConnectionsByIdAtom } from "../connection/computers/savedConnections"

/**
 * A computer that is renamed is renamed here too. The name that the user gave it on this phone stays until then: what
 * counts is that the reported name changes, not that it differs.
 */
const followComputerNames = (): (() => void) => {
  let known: ComputerNames = new Map()
  return appAtomRegistry.subscribe(
    environmentServerConfigsAtom,
    (configs) => {
      const reported = new Map([...configs].map(([id, { environment }]) => [id, environment.label.trim()]))
      const changed = changedNames(known, reported)
      // One that is silent for a while is still known by its last name.
      known = new Map([...known, ...reported])
      for (const [environmentId, label] of changed) {
        const saved = appAtomRegistry.get(savedConnectionsByIdAtom).get(environmentId)
        if (saved === undefined || !shouldFollowComputerName(saved.environmentLabel, label)) continue
        const input = { environmentId, label, httpBaseUrl: saved.displayUrl }
        void runAtomCommand(appAtomRegistry, updateBearerConnection, input, { reportFailure: false })
      }
    },
    { immediate: true }
  )
}

export default function ComputerNameFollower() {
  useEffect(followComputerNames, [])
  return null
}
