import { VeskoraAttachmentError } from "@quarnix/contracts/product/attachmentChunks"
import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { FilesystemBrowseError } from "@quarnix/contracts/workspace/filesystemBrowse"
import {
  ProjectListEntriesError,
  ProjectSearchContentsError,
  ProjectSearchEntriesError
} from "@quarnix/contracts/workspace/projectEntries"
import {
  type ProjectFileFailure,
  ProjectReadFileError,
  ProjectWriteFileError
} from "@quarnix/contracts/workspace/projectFiles"
import * as Effect from "effect/Effect"
import * as path from "node:path"
import type { Computer } from "../computer.ts"
import { type Refused, refusing, throwing } from "../refusal.ts"
import type { SocketHandlers } from "../socket/socketCalls.ts"
import { createAssetUrl, createUploadUrl, isAssetAccessError } from "./assets.ts"
import { NotAFile, NotText } from "./caseFolders.ts"
import { readFileChunk } from "./fileChunk.ts"
import { OutsideFolder } from "./insideFolder.ts"
import { mimeTypeOf } from "./mimeTypes.ts"

const failureOf = (refused: Refused): ProjectFileFailure => {
  if (refused instanceof OutsideFolder) {
    return refused.by === "link" ? "resolved_path_outside_root" : "workspace_path_outside_root"
  }
  if (refused instanceof NotAFile) return "path_not_file"
  return refused instanceof NotText ? "binary_file" : "operation_failed"
}

const isAttachmentError = (error: unknown): error is VeskoraAttachmentError =>
  error instanceof VeskoraAttachmentError

/** A case by its id, instead of its folder. */
const CASE_ADDRESS = "veskora://case/"

const caseFiles = ({ caseFolders }: Computer) =>
  ({
    [WS_METHODS.projectsListEntries]: ({ cwd }) =>
      refusing(
        () => caseFolders.entries(cwd),
        ({ message }) =>
          new ProjectListEntriesError({ cwd, failure: "workspace_root_not_found", detail: message })
      ),
    [WS_METHODS.projectsSearchEntries]: (input) =>
      refusing(
        () => caseFolders.searchEntries(input),
        ({ message }) =>
          new ProjectSearchEntriesError({
            cwd: input.cwd,
            failure: "workspace_root_not_found",
            detail: message
          })
      ),
    [WS_METHODS.projectsSearchContents]: (input) =>
      refusing(
        () => caseFolders.searchContents(input),
        ({ message }) =>
          new ProjectSearchContentsError({
            cwd: input.cwd,
            failure: "workspace_root_not_found",
            detail: message
          })
      ),
    [WS_METHODS.projectsReadFile]: ({ cwd, relativePath }) =>
      refusing(
        () => caseFolders.read(cwd, relativePath),
        (refused) => new ProjectReadFileError({ cwd, relativePath, failure: failureOf(refused) })
      ),
    [WS_METHODS.projectsWriteFile]: ({ cwd, relativePath, contents }) =>
      refusing(
        () => {
          caseFolders.write(cwd, relativePath, contents)
          return { relativePath }
        },
        (refused) => new ProjectWriteFileError({ cwd, relativePath, failure: failureOf(refused) })
      ),
    [WS_METHODS.filesystemBrowse]: ({ partialPath, cwd }) =>
      refusing(
        () => caseFolders.browse(partialPath, cwd),
        () => new FilesystemBrowseError({ partialPath, failure: "read_directory_failed" })
      )
  }) satisfies SocketHandlers

const chunks = (computer: Computer) => {
  const { attachments, caseFolders, orchestration } = computer
  const folderOf = (cwd: string | undefined) =>
    cwd?.startsWith(CASE_ADDRESS) === true
      ? (orchestration.projects.get(decodeURIComponent(cwd.slice(CASE_ADDRESS.length)))?.workspaceRoot ?? cwd)
      : (cwd ?? caseFolders.root)

  return {
    [WS_METHODS.veskoraAttachmentsBeginUpload]: (file) =>
      throwing(() => attachments.begin(file), isAttachmentError),
    [WS_METHODS.veskoraAttachmentsAppendChunk]: ({ uploadId, index, data }) =>
      throwing(() => attachments.append(uploadId, index, data), isAttachmentError),
    [WS_METHODS.veskoraAttachmentsCommitUpload]: ({ uploadId }) =>
      throwing(() => attachments.commit(uploadId), isAttachmentError),
    [WS_METHODS.veskoraAttachmentsStatus]: ({ attachmentIds }) =>
      throwing(
        () => ({
          items: attachmentIds.map((id) => ({ id: attachments.find(id).id, status: "ready" as const }))
        }),
        isAttachmentError
      ),
    [WS_METHODS.veskoraAttachmentsDiscard]: ({ uploadId, attachmentId }) =>
      throwing(() => {
        if (uploadId !== undefined) attachments.giveUp(uploadId)
        if (attachmentId !== undefined) attachments.delete(attachmentId)
        return {}
      }, isAttachmentError),
    [WS_METHODS.veskoraAttachmentsReadChunk]: ({ attachmentId, ...range }) =>
      throwing(() => {
        const { id, name, mimeType } = attachments.find(attachmentId)
        return { ...readFileChunk(attachments.fileOf(id), range), name, mimeType }
      }, isAttachmentError),
    [WS_METHODS.veskoraCaseFilesReadChunk]: ({ cwd, relativePath, exportFormat, ...range }) =>
      exportFormat === undefined
        ? refusing(
            () => {
              const file = caseFolders.file(folderOf(cwd), relativePath)
              return { ...readFileChunk(file, range), name: path.basename(file), mimeType: mimeTypeOf(file) }
            },
            ({ message }) => new VeskoraCaseFileError({ reason: "not_found", message })
          )
        : Effect.fail(new VeskoraCaseFileError({ reason: "failed", message: "这台电脑不能转换文件格式。" }))
  } satisfies SocketHandlers
}

export const fileHandlers = (computer: Computer) =>
  ({
    ...caseFiles(computer),
    ...chunks(computer),
    [WS_METHODS.assetsCreateUrl]: ({ resource }) =>
      throwing(() => createAssetUrl(computer, resource), isAssetAccessError),
    [WS_METHODS.attachmentsCreateUploadUrl]: (input) => Effect.sync(() => createUploadUrl(computer, input)),
    [WS_METHODS.attachmentsDelete]: ({ attachmentId }) =>
      Effect.ignore(throwing(() => computer.attachments.delete(attachmentId), isAttachmentError))
  }) satisfies SocketHandlers
