import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../../connection/computerMethod"
import type { CaseFileChunkClient } from "./caseFileCache"

const readChunk = computerMethod(WS_METHODS.veskoraCaseFilesReadChunk)

export const veskoraCaseFileRpc = (environmentId: EnvironmentId): CaseFileChunkClient => ({
  readChunk: ({ cwd, exportFormat, ...input }) =>
    readChunk(environmentId, {
      ...input,
      ...(cwd !== undefined && { cwd }),
      ...(exportFormat && { exportFormat })
    })
})
