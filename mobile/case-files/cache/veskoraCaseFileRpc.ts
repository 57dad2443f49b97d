import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../../connection/computerMethod"
import { acrossBreaks } from "../../connection/computers/acrossBreaks"
import type { CaseFileChunkClient } from "./caseFileCache"

const readChunk = computerMethod(WS_METHODS.veskoraCaseFilesReadChunk)

/** Whoever changes from one network to another, or takes a lift, is away for less. */
const PATIENCE_MS = 60_000

const acrossShortBreaks = <A>(environmentId: EnvironmentId, ask: () => Promise<A>): Promise<A> => {
  const patience = new AbortController()
  const timer = setTimeout(() => patience.abort(), PATIENCE_MS)
  return (
    acrossBreaks(environmentId, patience.signal, ask)
      // It says why nothing comes.
      .catch((error: unknown) => (patience.signal.aborted ? ask() : Promise.reject(error)))
      .finally(() => clearTimeout(timer))
  )
}

export const veskoraCaseFileRpc = (environmentId: EnvironmentId): CaseFileChunkClient => ({
  readChunk: ({ cwd, exportFormat, ...input }) => {
    const ask = () =>
      readChunk(environmentId, {
        ...input,
        ...(cwd !== undefined && { cwd }),
        ...(exportFormat && { exportFormat })
      })
    // With the first piece, nothing is lost yet, and there may be a copy on the phone.
    return input.offset === 0 ? ask() : acrossShortBreaks(environmentId, ask)
  }
})
