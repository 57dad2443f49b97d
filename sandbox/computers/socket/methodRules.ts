import type { AuthEnvironmentScope } from "@quarnix/contracts/environment/authorization"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"

/** The answer to whatever a computer does not know. */
export const NOT_OFFERED = "这台电脑不支持此操作。"

/** What only looks. A method that is missing here counts as one that changes something. */
const READING: ReadonlySet<string> = new Set([
  ORCHESTRATION_WS_METHODS.getTurnDiff,
  ORCHESTRATION_WS_METHODS.getFullThreadDiff,
  ORCHESTRATION_WS_METHODS.searchThreads,
  ORCHESTRATION_WS_METHODS.getArchivedShellSnapshot,
  ORCHESTRATION_WS_METHODS.subscribeShell,
  ORCHESTRATION_WS_METHODS.subscribeThread,
  WS_METHODS.serverProbe,
  WS_METHODS.serverGetConfig,
  WS_METHODS.serverGetSettings,
  WS_METHODS.serverRefreshProviders,
  WS_METHODS.subscribeServerConfig,
  WS_METHODS.subscribeServerLifecycle,
  WS_METHODS.serverReportClientActivity,
  WS_METHODS.serverGetBackgroundPolicy,
  WS_METHODS.subscribeBackgroundPolicy,
  WS_METHODS.projectsListEntries,
  WS_METHODS.projectsReadFile,
  WS_METHODS.projectsSearchContents,
  WS_METHODS.projectsSearchEntries,
  WS_METHODS.filesystemBrowse,
  WS_METHODS.assetsCreateUrl,
  WS_METHODS.veskoraAttachmentsStatus,
  WS_METHODS.veskoraAttachmentsReadChunk,
  WS_METHODS.veskoraCaseFilesReadChunk,
  WS_METHODS.veskoraRegisterDevice
])

export const scopeOf = (method: string): AuthEnvironmentScope =>
  READING.has(method) ? "orchestration:read" : "orchestration:operate"

type Capability = keyof ExecutionEnvironmentCapabilities

/** Methods that came with a capability: a computer without it has never heard of them. */
const CAPABILITIES: Readonly<Partial<Record<string, Capability>>> = {
  [WS_METHODS.serverProbe]: "connectionProbe",
  [WS_METHODS.veskoraRegisterDevice]: "veskoraDeviceRegister",
  [WS_METHODS.attachmentsCreateUploadUrl]: "attachmentUploads",
  [WS_METHODS.attachmentsDelete]: "attachmentUploads",
  [WS_METHODS.veskoraAttachmentsBeginUpload]: "veskoraAttachmentTransfer",
  [WS_METHODS.veskoraAttachmentsAppendChunk]: "veskoraAttachmentTransfer",
  [WS_METHODS.veskoraAttachmentsCommitUpload]: "veskoraAttachmentTransfer",
  [WS_METHODS.veskoraAttachmentsStatus]: "veskoraAttachmentTransfer",
  [WS_METHODS.veskoraAttachmentsDiscard]: "veskoraAttachmentTransfer",
  [WS_METHODS.veskoraAttachmentsReadChunk]: "veskoraAttachmentTransfer",
  [WS_METHODS.veskoraCaseFilesReadChunk]: "veskoraCaseFileTransfer"
}

/** The same for commands. */
const COMMAND_CAPABILITIES: Readonly<Partial<Record<string, Capability>>> = {
  "thread.pin.reorder": "threadPinReorder",
  "thread.active.reorder": "threadActiveReorder"
}

export const isCommandOffered = (
  command: ClientOrchestrationCommand,
  capabilities: ExecutionEnvironmentCapabilities
): boolean => {
  const capability =
    command.type === "thread.meta.update" && command.regenerateTitle === true
      ? "threadTitleRegeneration"
      : COMMAND_CAPABILITIES[command.type]
  return capability === undefined || Boolean(capabilities[capability])
}

export const isOffered = (method: string, capabilities: ExecutionEnvironmentCapabilities): boolean => {
  const capability = CAPABILITIES[method]
  return capability === undefined || Boolean(capabilities[capability])
}
