import { LONG_WORK_LIMIT } from "@quarnix/client-runtime/rpc/environmentRpc"
import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { connectionAtomRuntime } from "../runtime/connectionRuntime"

/** Files on their way to a computer, by an address that it gives out or in pieces over the connection itself, and back. */
export const attachmentEnvironment = {
  createUploadUrl: createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: "environment-command:attachments:create-upload-url",
    tag: WS_METHODS.attachmentsCreateUploadUrl
  }),
  remove: createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: "environment-command:attachments:delete",
    tag: WS_METHODS.attachmentsDelete
  }),
  beginUpload: createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: "environment-command:veskora-attachments:begin-upload",
    tag: WS_METHODS.veskoraAttachmentsBeginUpload
  }),
  appendChunk: createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: "environment-command:veskora-attachments:append-chunk",
    tag: WS_METHODS.veskoraAttachmentsAppendChunk,
    // A computer may ask for large pieces, and one that is cut off on a bad network would begin anew without end.
    limit: LONG_WORK_LIMIT
  }),
  commitUpload: createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: "environment-command:veskora-attachments:commit-upload",
    tag: WS_METHODS.veskoraAttachmentsCommitUpload
  }),
  status: createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: "environment-command:veskora-attachments:status",
    tag: WS_METHODS.veskoraAttachmentsStatus
  }),
  discard: createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: "environment-command:veskora-attachments:discard",
    tag: WS_METHODS.veskoraAttachmentsDiscard
  }),
  readChunk: createEnvironmentRpcCommand(connectionAtomRuntime, {
    label: "environment-command:veskora-attachments:read-chunk",
    tag: WS_METHODS.veskoraAttachmentsReadChunk
  })
}
