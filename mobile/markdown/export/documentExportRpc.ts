import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import type { DocumentExportClient } from "./exportComputerDocument"

const exportChunkCommand = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-documents:export-chunk",
  tag: WS_METHODS.veskoraDocumentsExportChunk
})

/** Rejects with what the computer or the connection had to say. */
export const veskoraDocumentExportRpc = (environmentId: EnvironmentId): DocumentExportClient => ({
  exportChunk: async (input) => {
    const result = await runAtomCommand(
      appAtomRegistry,
      exportChunkCommand,
      { environmentId, input },
      { reportFailure: false, reportDefect: false }
    )
    if (AsyncResult.isSuccess(result)) return result.value
    throw AsyncResult.isFailure(result) ? squashAtomCommandFailure(result) : new Error("No answer came.")
  }
})
