import type {
  ExecutionEnvironmentCapabilities,
  ExecutionEnvironmentPlatform
} from "@quarnix/contracts/environment/environmentDescriptor"
import {
  PROVIDER_SEND_TURN_MAX_ATTACHMENTS,
  PROVIDER_SEND_TURN_MAX_FILE_BYTES
} from "@quarnix/contracts/orchestration/sendTurnLimits"
import { CHUNK_BYTES } from "./files/fileChunk.ts"

const ACCEPTED_EXTENSIONS =
  "pdf doc docx xls xlsx ppt pptx txt md csv png jpg jpeg webp gif mp3 m4a mp4 zip".split(" ")

/** What makes one computer differ from another. */
export interface ComputerKind {
  /** Names its data in the store, and for tests. Clients know it by its environment id. */
  readonly key: string
  readonly label: string
  readonly platform: ExecutionEnvironmentPlatform
  readonly serverVersion: string
  readonly capabilities: ExecutionEnvironmentCapabilities
  /** Older servers send whole threads, and do not mark the end of what a client missed. */
  readonly marksAndPages: boolean
}

const basicCapabilities: ExecutionEnvironmentCapabilities = {
  repositoryIdentity: false,
  attachmentUploads: true,
  fileAttachments: { maxUploadBytes: PROVIDER_SEND_TURN_MAX_FILE_BYTES },
  threadSettlement: true,
  threadSnooze: true,
  threadPinning: true
}

export const OFFICE_COMPUTER: ComputerKind = {
  key: "office",
  label: "办公室电脑",
  platform: { os: "windows", arch: "x64", machine: "desktop" },
  serverVersion: "2.6.0",
  capabilities: {
    ...basicCapabilities,
    connectionProbe: true,
    veskoraDeviceRegister: true,
    questionAttachments: true,
    veskoraAttachmentTransfer: {
      version: 1,
      chunkBytes: CHUNK_BYTES,
      maxUploadBytes: PROVIDER_SEND_TURN_MAX_FILE_BYTES,
      maxAttachmentsPerMessage: PROVIDER_SEND_TURN_MAX_ATTACHMENTS,
      acceptedExtensions: [...ACCEPTED_EXTENSIONS]
    },
    veskoraCaseFileTransfer: {
      version: 1,
      chunkBytes: CHUNK_BYTES,
      maxFileBytes: PROVIDER_SEND_TURN_MAX_FILE_BYTES
    },
    veskoraThreadActions: { version: 1, rename: true, addToProject: false, retry: false, delete: true },
    threadPinReorder: true,
    threadActiveReorder: true,
    threadTitleRegeneration: true,
    environmentIcon: true
  },
  marksAndPages: true
}

export const HOME_COMPUTER: ComputerKind = {
  key: "home",
  label: "家里的旧电脑",
  platform: { os: "darwin", arch: "x64", machine: "laptop" },
  serverVersion: "1.9.3",
  capabilities: basicCapabilities,
  marksAndPages: false
}
