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
import { Refused, refusing } from "../refusal.ts"
import { NotAFile, NotText } from "./caseFolders.ts"
import { convertedFile } from "./convertedFile.ts"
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

/** Each piece of a file is of another version than the first. */
export const CHANGES_WHILE_READ = "changes-while-read"
/** The answer is about another case than the question. */
export const WRONG_CASE = "wrong-case"

export const caseFileMethods = (computer: Computer): ReadonlyArray<ServedMethods> => {
  const { caseFolders, faults, orchestration } = computer

  const folderAt = (cwd: string) =>
    cwd.startsWith(CASE_ADDRESS)
      ? (orchestration.projects.get(decodeURIComponent(cwd.slice(CASE_ADDRESS.length)))?.workspaceRoot ?? cwd)
      : cwd

  /** Where a client means, and which folder it may not leave. */
  const placeOf = (cwd: string | undefined, wanted: string) => {
    const folder = folderAt(cwd ?? caseFolders.root)
    const file = path.relative(folder, path.resolve(folder, folderAt(wanted)))
    if (!faults.isOn(WRONG_CASE)) return { folder, file: file === "" ? "." : file }
    const others = [...orchestration.projects.values()].map(({ workspaceRoot }) => workspaceRoot)
    return { folder: others.find((other) => other !== folder) ?? folder, file: file === "" ? "." : file }
  }

  /** Older computers only say the name and the path of an entry, and not whether it is a folder. */
  const saysKinds = "veskoraCaseFileTransfer" in computer.capabilities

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
            () => {
              const { file, folder } = placeOf(cwd, relativePath)
              const read = caseFolders.read(folder, file)
              return {
                ...read,
                relativePath: faults.isOn(WRONG_CASE) ? path.join(folder, file) : relativePath
              }
            },
            (refused) => new ProjectReadFileError({ cwd, relativePath, failure: failureOf(refused) })
          ),
        [WS_METHODS.filesystemBrowse]: ({ partialPath, cwd }) =>
          refusing(
            () => {
              const { file, folder } = placeOf(cwd, partialPath)
              const { entries, parentPath } = caseFolders.browse(file, folder)
              return saysKinds
                ? { entries, parentPath }
                : { parentPath, entries: entries.map(({ fullPath, name }) => ({ fullPath, name })) }
            },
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
          Effect.gen(function* () {
            const { file: place, folder } = placeOf(cwd, relativePath)
            const original = yield* refusing(
              () => caseFolders.file(folder, place),
              ({ message }) => new VeskoraCaseFileError({ reason: "not_found", message })
            )
            const file =
              exportFormat === undefined
                ? original
                : yield* Effect.tryPromise({
                    try: () =>
                      convertedFile(computer.folder, original, exportFormat, (each) =>
                        caseFolders.file(folder, each)
                      ),
                    catch: (error) =>
                      new VeskoraCaseFileError({
                        reason: "failed",
                        message: error instanceof Refused ? error.message : "文档没有生成，请重试。"
                      })
                  })
            const chunk = readFileChunk(file, range)
            const isAnother = faults.isOn(CHANGES_WHILE_READ) && range.offset > 0
            return {
              ...chunk,
              version: isAnother ? `${chunk.version}-${range.offset}` : chunk.version,
              name: path.basename(file),
              mimeType: mimeTypeOf(file)
            }
          })
      }
    }
  ]
}
