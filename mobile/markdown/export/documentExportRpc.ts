import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../../connection/computerMethod"
import type { DocumentExportClient } from "./exportComputerDocument"

const exportChunk = computerMethod(WS_METHODS.veskoraDocumentsExportChunk)

export const veskoraDocumentExportRpc = (environmentId: EnvironmentId): DocumentExportClient => ({
  exportChunk: (input) => exportChunk(environmentId, input)
})
