import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { runOrThrow } from "../../connection/runOrThrow"
import type { DocumentExportClient } from "./exportComputerDocument"

const exportChunkCommand = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-documents:export-chunk",
  tag: WS_METHODS.veskoraDocumentsExportChunk
})

export const veskoraDocumentExportRpc = (environmentId: EnvironmentId): DocumentExportClient => ({
  exportChunk: (input) => runOrThrow(exportChunkCommand, { environmentId, input })
})
