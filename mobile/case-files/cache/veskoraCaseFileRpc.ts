import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../../connection/computerMethod"
import { readPiece } from "../../connection/computers/acrossBreaks"
import type { CaseFileChunkClient } from "./caseFileCache"

const readChunk = computerMethod(WS_METHODS.veskoraCaseFilesReadChunk)

export const veskoraCaseFileRpc = (environmentId: EnvironmentId): CaseFileChunkClient => ({
  readChunk: ({ cwd, exportFormat, ...input }) =>
    readPiece(environmentId, input.offset, () =>
      readChunk(environmentId, {
        ...input,
        ...(cwd !== undefined && { cwd }),
        ...(exportFormat && { exportFormat })
      })
    )
})
