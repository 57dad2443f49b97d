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
  /** Computers say much else of themselves, too. */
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

/** Another computer, or another order of them, must not change which one a number means. */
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
