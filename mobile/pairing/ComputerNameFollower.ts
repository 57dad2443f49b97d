import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect } from "react"
import { computerPreferences } from "../connection/computers/computerPreferences"
import { numbersToKeepAtom } from "../connection/computers/environments"
import { environmentServerConfigsAtom } from "../connection/environmentServers"
import { choose } from "../persistence/preferences/preferencesState"
import { followReportedName } from "./reportedName"

const followComputerNames = (): (() => void) => {
  /** The last name of each computer, because its configuration also changes for other reasons. */
  const heard = new Map<EnvironmentId, string>()
  return appAtomRegistry.subscribe(
    environmentServerConfigsAtom,
    (configs) => {
      for (const [environmentId, { environment }] of configs) {
        const name = environment.label.trim()
        if (name === "" || heard.get(environmentId) === name) continue
        heard.set(environmentId, name)
        void runAtomCommand(appAtomRegistry, followReportedName, { environmentId, name })
      }
    },
    { immediate: true }
  )
}

/** Stores the numbers of computers with the same name, so that a new computer does not change which one a number means. */
const keepComputerNumbers = (): (() => void) =>
  appAtomRegistry.subscribe(
    numbersToKeepAtom,
    (computerNumbers) => {
      if (computerNumbers !== null) choose(computerPreferences, { computerNumbers })
    },
    { immediate: true }
  )

export default function ComputerNameFollower() {
  useEffect(followComputerNames, [])
  useEffect(keepComputerNumbers, [])
  return null
}
