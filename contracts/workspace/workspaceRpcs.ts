import * as RpcGroup from "effect/rpc/RpcGroup"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import {
  AgentSessionImportInput,
  AgentSessionImportProjectChangedError,
  AgentSessionImportProjectNotFoundError,
  AgentSessionImportResult,
  AgentSessionScanError,
  AgentSessionScanInput,
  AgentSessionScanResult
} from "./agentSessions.ts"
import {
  AssetAccessError,
  AssetCreateUrlInput,
  AssetCreateUrlResult,
  AttachmentCreateUploadUrlInput,
  AttachmentCreateUploadUrlResult,
  AttachmentDeleteInput,
  AttachmentUploadSigningKeyError
} from "./assets.ts"
import { ExternalLauncherError, LaunchEditorInput } from "./editors.ts"
import { FilesystemBrowseError, FilesystemBrowseInput, FilesystemBrowseResult } from "./filesystemBrowse.ts"
import {
  ProjectListEntriesError,
  ProjectListEntriesInput,
  ProjectListEntriesResult,
  ProjectSearchContentsError,
  ProjectSearchContentsInput,
  ProjectSearchContentsResult,
  ProjectSearchEntriesError,
  ProjectSearchEntriesInput,
  ProjectSearchEntriesResult
} from "./projectEntries.ts"
import {
  ProjectReadFileError,
  ProjectReadFileInput,
  ProjectReadFileResult,
  ProjectWriteFileError,
  ProjectWriteFileInput,
  ProjectWriteFileResult
} from "./projectFiles.ts"
import {
  ReviewDiffFileContentsInput,
  ReviewDiffFileContentsResult,
  ReviewDiffPreviewError,
  ReviewDiffPreviewInput,
  ReviewDiffPreviewResult
} from "./reviewDiff.ts"

export const WorkspaceRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.projectsListEntries, {
    payload: ProjectListEntriesInput,
    success: ProjectListEntriesResult,
    errors: [ProjectListEntriesError]
  }),
  declareRequest(WS_METHODS.projectsReadFile, {
    payload: ProjectReadFileInput,
    success: ProjectReadFileResult,
    errors: [ProjectReadFileError]
  }),
  declareRequest(WS_METHODS.projectsSearchContents, {
    payload: ProjectSearchContentsInput,
    success: ProjectSearchContentsResult,
    errors: [ProjectSearchContentsError]
  }),
  declareRequest(WS_METHODS.projectsSearchEntries, {
    payload: ProjectSearchEntriesInput,
    success: ProjectSearchEntriesResult,
    errors: [ProjectSearchEntriesError]
  }),
  declareRequest(WS_METHODS.projectsWriteFile, {
    payload: ProjectWriteFileInput,
    success: ProjectWriteFileResult,
    errors: [ProjectWriteFileError]
  }),
  declareRequest(WS_METHODS.shellOpenInEditor, {
    payload: LaunchEditorInput,
    errors: [ExternalLauncherError]
  }),
  declareRequest(WS_METHODS.filesystemBrowse, {
    payload: FilesystemBrowseInput,
    success: FilesystemBrowseResult,
    errors: [FilesystemBrowseError]
  }),
  declareRequest(WS_METHODS.agentSessionsScan, {
    payload: AgentSessionScanInput,
    success: AgentSessionScanResult,
    errors: [AgentSessionScanError]
  }),
  declareRequest(WS_METHODS.agentSessionsImport, {
    payload: AgentSessionImportInput,
    success: AgentSessionImportResult,
    errors: [
      AgentSessionImportProjectChangedError,
      AgentSessionImportProjectNotFoundError,
      AgentSessionScanError
    ]
  }),
  declareRequest(WS_METHODS.assetsCreateUrl, {
    payload: AssetCreateUrlInput,
    success: AssetCreateUrlResult,
    errors: [AssetAccessError]
  }),
  declareRequest(WS_METHODS.attachmentsCreateUploadUrl, {
    payload: AttachmentCreateUploadUrlInput,
    success: AttachmentCreateUploadUrlResult,
    errors: [AttachmentUploadSigningKeyError]
  }),
  declareRequest(WS_METHODS.attachmentsDelete, { payload: AttachmentDeleteInput }),
  declareRequest(WS_METHODS.reviewGetDiffPreview, {
    payload: ReviewDiffPreviewInput,
    success: ReviewDiffPreviewResult,
    errors: [ReviewDiffPreviewError]
  }),
  declareRequest(WS_METHODS.reviewGetDiffFileContents, {
    payload: ReviewDiffFileContentsInput,
    success: ReviewDiffFileContentsResult,
    errors: [ReviewDiffPreviewError]
  })
)
