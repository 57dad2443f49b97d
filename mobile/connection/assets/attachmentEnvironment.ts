import { LONG_WORK_LIMIT } from "@quarnix/client-runtime/rpc/environmentRpc"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../computerMethod"

/** Files on their way to a computer, by an address that it gives out or in pieces over the connection itself, and back. */
export const attachmentEnvironment = {
  createUploadUrl: computerMethod(WS_METHODS.attachmentsCreateUploadUrl),
  remove: computerMethod(WS_METHODS.attachmentsDelete),
  beginUpload: computerMethod(WS_METHODS.veskoraAttachmentsBeginUpload),
  // A computer may ask for large pieces. With a short limit, a slow network would never bring one to its end.
  appendChunk: computerMethod(WS_METHODS.veskoraAttachmentsAppendChunk, LONG_WORK_LIMIT),
  commitUpload: computerMethod(WS_METHODS.veskoraAttachmentsCommitUpload),
  status: computerMethod(WS_METHODS.veskoraAttachmentsStatus),
  discard: computerMethod(WS_METHODS.veskoraAttachmentsDiscard),
  readChunk: computerMethod(WS_METHODS.veskoraAttachmentsReadChunk)
}
