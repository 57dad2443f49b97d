import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { AgentSessionProjectCandidate } from "./agentSessions.ts"
import {
  AssetAccessError,
  AssetWorkspaceAssetNotFoundError,
  AttachmentCreateUploadUrlInput
} from "./assets.ts"
import { buildRemoteOpenUrl, EditorId, REMOTE_CAPABLE_EDITOR_IDS } from "./editors.ts"
import { FilesystemBrowseError } from "./filesystemBrowse.ts"
import { ProjectSearchContentsInput, ProjectSearchEntriesInput } from "./projectEntries.ts"
import { OrvelProjectFile } from "./projectFile.ts"
import { ProjectReadFileError, ProjectReadFileInput } from "./projectFiles.ts"
import {
  TerminalAttachStreamEvent,
  TerminalCloseInput,
  TerminalOpenInput,
  TerminalSessionSnapshot
} from "./terminal.ts"

const upload = { name: "scan.png", mimeType: "image/png", sizeBytes: 10_485_760 }
const contents = { cwd: "/c", limit: 500, caseSensitive: false, wholeWord: false, useRegex: false }
const terminal = { threadId: "t", terminalId: "term-1", cwd: "/c" }
const snapshot = {
  ...terminal,
  threadId: " ",
  worktreePath: null,
  status: "exited",
  pid: null,
  history: "",
  exitCode: 0,
  exitSignal: null,
  label: "",
  updatedAt: ""
}
const candidate = {
  path: "/c",
  title: "c",
  sources: [],
  threadCount: 0,
  lastActiveAt: null,
  alreadyImported: false
}

describe("what a computer is asked of its files, and answers", () => {
  it.each([
    ["an image as large as agents take", AttachmentCreateUploadUrlInput, upload, true],
    ["an image too large", AttachmentCreateUploadUrlInput, { ...upload, sizeBytes: 10_485_761 }, false],
    [
      "the same as a file",
      AttachmentCreateUploadUrlInput,
      { ...upload, sizeBytes: 10_485_761, type: "file" },
      true
    ],
    [
      "another kind of image",
      AttachmentCreateUploadUrlInput,
      { ...upload, mimeType: "image/svg+xml" },
      false
    ],
    ["an empty name to look for", ProjectSearchEntriesInput, { cwd: "/c", query: "  ", limit: 200 }, true],
    ["too many entries", ProjectSearchEntriesInput, { cwd: "/c", query: "", limit: 201 }, false],
    ["blanks to look for in files", ProjectSearchContentsInput, { ...contents, query: " " }, true],
    ["nothing to look for in files", ProjectSearchContentsInput, { ...contents, query: "" }, false],
    [
      "a path is measured without the blanks around it",
      ProjectReadFileInput,
      { cwd: "/c", relativePath: ` ${"x".repeat(512)} ` },
      true
    ],
    ["a path too long", ProjectReadFileInput, { cwd: "/c", relativePath: "x".repeat(513) }, false],
    ["a candidate without git", AgentSessionProjectCandidate, { ...candidate, git: null }, true],
    ["an empty project file", OrvelProjectFile, {}, true],
    ["a nameless script", OrvelProjectFile, { scripts: [{ name: "   ", command: "x" }] }, false],
    ["a null in a project file", OrvelProjectFile, { iconPath: null }, false],
    ["a variable", TerminalOpenInput, { ...terminal, env: { _A1: "" } }, true],
    ["a variable that no shell can set", TerminalOpenInput, { ...terminal, env: { A: "", "1A": "" } }, false],
    ["the largest terminal", TerminalOpenInput, { ...terminal, cols: 1000, rows: 500 }, true],
    ["a terminal too tall", TerminalOpenInput, { ...terminal, rows: 501 }, false],
    ["closing all terminals of a thread", TerminalCloseInput, { threadId: "t" }, true],
    ["a snapshot keeps blanks", TerminalSessionSnapshot, snapshot, true],
    ["no process has the id 0", TerminalSessionSnapshot, { ...snapshot, pid: 0 }, false],
    ["attaching starts with a snapshot", TerminalAttachStreamEvent, { type: "snapshot", snapshot }, true],
    [
      "attaching tells of no start",
      TerminalAttachStreamEvent,
      { ...terminal, type: "started", snapshot },
      false
    ]
  ] as const)("%s", (_, schema: Schema.ConstraintDecoder<unknown>, value, accepted) => {
    expect(Result.isSuccess(Schema.decodeUnknownResult(schema)(value))).toBe(accepted)
  })
})

describe("failures of files", () => {
  it.each([
    [{ partialPath: "/a" }, "Failed to browse filesystem path '/a'."],
    [{ partialPath: "a", cwd: "/c" }, "Failed to browse filesystem path 'a' from '/c'."],
    [{}, "Failed to browse filesystem path."],
    [{ partialPath: "/a", message: "No." }, "No."]
  ])("%j reads %s", (fields, message) => {
    expect(new FilesystemBrowseError(fields).message).toBe(message)
  })

  it("carry the computer's own message to the other side", () => {
    const error = new ProjectReadFileError({ cwd: "/c", relativePath: "a.doc", failure: "binary_file" })
    const wire = Schema.encodeSync(ProjectReadFileError)(error)
    expect(wire.message).toBe("Failed to read workspace file 'a.doc' in '/c'.")
    const received = Schema.decodeUnknownSync(ProjectReadFileError)({ ...wire, message: "文件无法读取" })
    expect(received).toBeInstanceOf(ProjectReadFileError)
    expect(received.message).toBe("文件无法读取")
  })

  it("speak of a media file where one was asked for", () => {
    const resource = { _tag: "media-file", threadId: "t", path: "a.mp4" }
    const wire = { _tag: "AssetWorkspaceAssetNotFoundError", resource }
    const error = Schema.decodeUnknownSync(AssetAccessError)(wire)
    expect(error).toBeInstanceOf(AssetWorkspaceAssetNotFoundError)
    expect(error.message).toBe("Media file was not found.")
  })
})

describe("opening a file of this computer from another", () => {
  it.each([
    [
      "vscode",
      "studio-mac",
      "/Users/ann/My Case/brief.md",
      "vscode://vscode-remote/ssh-remote+studio-mac/Users/ann/My%20Case/brief.md"
    ],
    ["zed", "studio-mac", "C:\\Cases\\a.txt", "zed://ssh/studio-mac/Cases/a.txt"],
    ["zed", "studio-mac", "D:\\Cases\\a.txt", "zed://ssh/studio-mac/D%3A/Cases/a.txt"],
    [
      "cursor",
      "studio mac:22",
      "C:\\Cases",
      "cursor://vscode-remote/ssh-remote+studio%20mac%3A22/C%3A/Cases"
    ],
    [
      "vscodium",
      "h",
      "案件/\uD800.md",
      "vscodium://vscode-remote/ssh-remote+h/%E6%A1%88%E4%BB%B6/%EF%BF%BD.md"
    ],
    ["file-manager", "h", "/a", undefined]
  ])("%s on %s: %s", (editor, host, absolutePath, url) => {
    expect(buildRemoteOpenUrl({ editor, host, absolutePath })).toBe(url)
  })

  it("knows 21 editors, five of which can", () => {
    expect(EditorId.literals).toHaveLength(21)
    expect(REMOTE_CAPABLE_EDITOR_IDS).toEqual(["cursor", "vscode", "vscode-insiders", "vscodium", "zed"])
  })
})
