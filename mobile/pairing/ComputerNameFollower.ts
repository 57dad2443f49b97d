import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect } from "react"
import { environmentServerConfigsAtom } from "../connection/environmentServers"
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

export default function ComputerNameFollower() {
  useEffect(followComputerNames, [])
  return null
}
