import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { runOrThrow } from "../../connection/runOrThrow"
import type { CaseFileChunkClient } from "./caseFileCache"

const readChunkCommand = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-case-files:read-chunk",
  tag: WS_METHODS.veskoraCaseFilesReadChunk
})

export const veskoraCaseFileRpc = (environmentId: EnvironmentId): CaseFileChunkClient => ({
  readChunk: ({ cwd, exportFormat, ...input }) =>
    runOrThrow(readChunkCommand, {
      environmentId,
      input: { ...input, ...(cwd !== undefined && { cwd }), ...(exportFormat && { exportFormat }) }
    })
})
