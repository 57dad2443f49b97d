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
import type { ServedMethods } from "../computerFeature.ts"
import { type Refused, refusing } from "../refusal.ts"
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

/** A case by its id, instead of its folder. */
const CASE_ADDRESS = "veskora://case/"

export const caseFileMethods = ({ caseFolders, orchestration }: Computer): ReadonlyArray<ServedMethods> => {
  const folderOf = (cwd: string | undefined) =>
    cwd?.startsWith(CASE_ADDRESS) === true
      ? (orchestration.projects.get(decodeURIComponent(cwd.slice(CASE_ADDRESS.length)))?.workspaceRoot ?? cwd)
      : (cwd ?? caseFolders.root)

  return [
    {
      reads: {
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
        [WS_METHODS.filesystemBrowse]: ({ partialPath, cwd }) =>
          refusing(
            () => caseFolders.browse(partialPath, cwd),
            () => new FilesystemBrowseError({ partialPath, failure: "read_directory_failed" })
          )
      },
      changes: {
        [WS_METHODS.projectsWriteFile]: ({ cwd, relativePath, contents }) =>
          refusing(
            () => {
              caseFolders.write(cwd, relativePath, contents)
              return { relativePath }
            },
            (refused) => new ProjectWriteFileError({ cwd, relativePath, failure: failureOf(refused) })
          )
      }
    },
    {
      capability: "veskoraCaseFileTransfer",
      reads: {
        [WS_METHODS.veskoraCaseFilesReadChunk]: ({ cwd, relativePath, exportFormat, ...range }) =>
          exportFormat === undefined
            ? refusing(
                () => {
                  const file = caseFolders.file(folderOf(cwd), relativePath)
                  return {
                    ...readFileChunk(file, range),
                    name: path.basename(file),
                    mimeType: mimeTypeOf(file)
                  }
                },
                ({ message }) => new VeskoraCaseFileError({ reason: "not_found", message })
              )
            : Effect.fail(
                new VeskoraCaseFileError({ reason: "failed", message: "这台电脑不能转换文件格式。" })
              )
      }
    }
  ]
}
