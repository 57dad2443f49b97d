import type { FilesystemBrowseResult } from "@quarnix/contracts/workspace/filesystemBrowse"
import type {
  ProjectContentMatch,
  ProjectEntry,
  ProjectSearchContentsInput,
  ProjectSearchContentsResult,
  ProjectSearchEntriesInput,
  ProjectSearchEntriesResult
} from "@quarnix/contracts/workspace/projectEntries"
import type { ProjectReadFileResult } from "@quarnix/contracts/workspace/projectFiles"
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { Refused } from "../refusal.ts"
import { insideFolder } from "./insideFolder.ts"
import { mimeTypeOf } from "./mimeTypes.ts"

const MOST_ENTRIES = 5_000
/** As much of a file as is read as text. */
const MOST_TEXT_BYTES = 1024 * 1024

export class NotAFile extends Refused {}
export class NotText extends Refused {}

const isHidden = (name: string) => name.startsWith(".")

/** Links are left out: they may lead round in circles, or out of the case. */
function* entriesBelow(folder: string, below = ""): Generator<ProjectEntry> {
  for (const entry of readdirSync(path.join(folder, below), { withFileTypes: true })) {
    if (isHidden(entry.name)) continue
    const place = below === "" ? entry.name : `${below}/${entry.name}`
    if (entry.isFile()) yield { path: place, kind: "file" }
    if (!entry.isDirectory()) continue
    yield { path: place, kind: "directory" }
    yield* entriesBelow(folder, place)
  }
}

const upTo = <Item>(items: Iterable<Item>, limit: number) => {
  const found: Array<Item> = []
  for (const item of items) {
    if (found.length === limit) return { found, truncated: true }
    found.push(item)
  }
  return { found, truncated: false }
}

/** A zero byte does not occur in text. */
const isBinary = (bytes: Uint8Array) => bytes.subarray(0, 8_000).includes(0)

const matchRanges = (line: string, query: string, wholeWord: boolean) => {
  const isWordAt = (index: number) => /[\p{L}\p{N}_]/u.test(line[index] ?? "")
  const ranges: Array<{ start: number; end: number }> = []
  for (let start = line.indexOf(query); start !== -1; start = line.indexOf(query, start + query.length)) {
    const end = start + query.length
    if (!wholeWord || !(isWordAt(start - 1) || isWordAt(end))) ranges.push({ start, end })
  }
  return ranges
}

function* contentMatches(
  folder: string,
  { query, caseSensitive, wholeWord }: ProjectSearchContentsInput
): Generator<ProjectContentMatch> {
  const fold = (text: string) => (caseSensitive ? text : text.toLowerCase())
  for (const { path: place, kind } of entriesBelow(folder)) {
    if (kind === "directory") continue
    const file = path.join(folder, place)
    if (statSync(file).size > MOST_TEXT_BYTES) continue
    const bytes = readFileSync(file)
    if (isBinary(bytes)) continue
    for (const [index, lineContent] of bytes.toString("utf8").split(/\r?\n/).entries()) {
      const ranges = matchRanges(fold(lineContent), fold(query), wholeWord)
      if (ranges.length > 0) yield { path: place, lineNumber: index + 1, lineContent, matchRanges: ranges }
    }
  }
}

/** The folders of a computer's cases. Nothing outside of them is read or written, whatever a client asks for. */
export class CaseFolders {
  readonly root: string

  constructor(root: string) {
    this.root = root
    mkdirSync(root, { recursive: true })
  }

  /** The folder of a case, or one in it. */
  folder(wanted: string, create = false): string {
    const folder = insideFolder(this.root, wanted)
    if (create) mkdirSync(folder, { recursive: true })
    if (!existsSync(folder) || !statSync(folder).isDirectory()) throw new Refused("找不到这个案件文件夹。")
    return folder
  }

  entries(cwd: string) {
    const { found, truncated } = upTo(entriesBelow(this.folder(cwd)), MOST_ENTRIES)
    return { entries: found, truncated }
  }

  searchEntries({
    cwd,
    query,
    limit,
    kind,
    imageOnly
  }: ProjectSearchEntriesInput): ProjectSearchEntriesResult {
    const wanted = query.toLowerCase()
    const matching = entriesBelow(this.folder(cwd)).filter(
      (entry) =>
        entry.path.toLowerCase().includes(wanted) &&
        (kind === undefined || entry.kind === kind) &&
        (imageOnly !== true || mimeTypeOf(entry.path).startsWith("image/"))
    )
    const { found, truncated } = upTo(matching, limit)
    return { entries: found, truncated }
  }

  searchContents(input: ProjectSearchContentsInput): ProjectSearchContentsResult {
    const { found, truncated } = upTo(contentMatches(this.folder(input.cwd), input), input.limit)
    return {
      matches: found,
      truncated,
      // An expression can be made to run for ever.
      ...(input.useRegex ? { regexFallbackError: "这台电脑只按原文查找。" } : {})
    }
  }

  /** The real place of a file in a case. */
  file(cwd: string, wanted: string): string {
    const file = insideFolder(this.folder(cwd), wanted)
    if (!existsSync(file) || !statSync(file).isFile()) throw new NotAFile("找不到这个文件。")
    return file
  }

  read(cwd: string, relativePath: string): ProjectReadFileResult {
    const bytes = readFileSync(this.file(cwd, relativePath))
    if (isBinary(bytes)) throw new NotText("这个文件不是文本。")
    const start = bytes.subarray(0, MOST_TEXT_BYTES)
    // A character that the cut went through is left out.
    const contents = new TextDecoder().decode(start, { stream: true })
    return {
      relativePath,
      contents,
      byteLength: Buffer.byteLength(contents),
      truncated: start.length < bytes.length
    }
  }

  write(cwd: string, relativePath: string, contents: string): void {
    const file = insideFolder(this.folder(cwd), relativePath)
    if (existsSync(file) && !statSync(file).isFile()) throw new NotAFile("这里已经有一个文件夹。")
    mkdirSync(path.dirname(file), { recursive: true })
    writeFileSync(file, contents)
  }

  /**
   * What is in the folder at this path. If there is none, looks in the folder above for what begins with the path's last
   * part.
   */
  browse(partialPath: string, cwd = this.root): FilesystemBrowseResult {
    const folder = this.folder(cwd)
    const wanted = insideFolder(folder, partialPath)
    const isFolder = existsSync(wanted) && statSync(wanted).isDirectory()
    const parentPath = isFolder ? wanted : insideFolder(folder, path.dirname(wanted))
    const beginning = isFolder ? "" : path.basename(wanted)
    const entries = readdirSync(parentPath, { withFileTypes: true })
      .filter(
        (entry) =>
          (entry.isFile() || entry.isDirectory()) && !isHidden(entry.name) && entry.name.startsWith(beginning)
      )
      .map((entry) => {
        const fullPath = path.join(parentPath, entry.name)
        return entry.isDirectory()
          ? { name: entry.name, fullPath, kind: "directory" as const }
          : { name: entry.name, fullPath, kind: "file" as const, size: statSync(fullPath).size }
      })
    return { parentPath, entries }
  }
}
