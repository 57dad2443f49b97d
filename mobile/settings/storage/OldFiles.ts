import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import { logFailure } from "@quarnix/shared/logFailure"
import { useEffect } from "react"
import { runOrThrow } from "../../connection/runOrThrow"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { sweepLocalCopies } from "../../markdown/media/localCopy"
import { sweepOffered, sweepPhotographs } from "../../platform/storage/files/offeredFiles"
import { clearForgotten } from "./clearForgotten"

const clearForgottenCommand = createRuntimeCommand(connectionAtomRuntime, {
  label: "storage:clear-forgotten",
  execute: (_: void) => clearForgotten
})

/** How long after the start the files are removed. Nobody waits for it, and the first screens need the disk for themselves. */
const AFTER_MS = 20_000

const sweep = (): void => {
  const sweeps = [
    sweepOffered(),
    sweepPhotographs(),
    sweepLocalCopies(),
    runOrThrow(clearForgottenCommand, undefined)
  ]
  for (const each of sweeps) {
    each.catch((error: unknown) => logFailure("[storage] could not remove what is of no use", error))
  }
}

/** Removes files that are of no use any more, such as the copy of a document that was shared days ago. */
export default function OldFiles() {
  useEffect(() => {
    const timer = setTimeout(sweep, AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return null
}
