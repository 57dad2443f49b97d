import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import { logFailure } from "@quarnix/shared/logFailure"
import { useEffect } from "react"
import { moveSavedCaseFiles } from "../../case-files/cache/caseFileCache"
import { openPapersAtom } from "../../case-files/papers/openPapers"
import { runOrThrow } from "../../connection/runOrThrow"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { sweepLocalCopies } from "../../markdown/media/localCopy"
import { sweepOffered, sweepPhotographs } from "../../platform/storage/files/offeredFiles"
import { clearForgotten } from "./clearForgotten"

const clearForgottenCommand = createRuntimeCommand(connectionAtomRuntime, {
  label: "storage:clear-forgotten",
  execute: (_: void) => clearForgotten
})

/** How long after the start that is done. Nobody waits for it, and the first screens need the disk for themselves. */
const AFTER_MS = 20_000

const sweep = (): void => {
  const sweeps = [
    sweepOffered(),
    sweepPhotographs(),
    sweepLocalCopies(),
    runOrThrow(clearForgottenCommand, undefined),
    moveSavedCaseFiles(() => appAtomRegistry.get(openPapersAtom))
  ]
  for (const each of sweeps) {
    each.catch((error: unknown) => logFailure("[storage] could not look after old files", error))
  }
}

/**
 * Removes files that are of no use any more, such as the copy of a document that was shared days ago, and moves saved papers to
 * where the phone does not clean up.
 */
export default function OldFiles() {
  useEffect(() => {
    const timer = setTimeout(sweep, AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return null
}
