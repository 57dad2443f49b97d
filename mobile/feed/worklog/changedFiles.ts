import { isFilled, isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"

/** Fields that can hold a file's path. The new path of a renamed file comes first. */
const PATH_KEYS = ["newPath", "path", "filePath", "file_path", "relativePath", "filename", "oldPath"]
const CHANGES_KEYS = [
  "item",
  "result",
  "input",
  "data",
  "changes",
  "files",
  "edits",
  "patch",
  "patches",
  "operations"
]
const DEEPEST = 4

/** The files that the data of a tool names, each once, also within what stands under the given keys. */
export const collectPaths = (data: unknown, innerKeys: ReadonlyArray<string>): ReadonlyArray<string> => {
  const paths = new Set<string>()
  const visit = (value: unknown, depth: number) => {
    if (depth > DEEPEST) return
    if (Array.isArray(value)) return value.forEach((inner) => visit(inner, depth + 1))
    if (!isJsonObject(value)) return
    const path = PATH_KEYS.map((key) => value[key]).find(isFilled)
    if (path !== undefined) paths.add(path.trim())
    for (const key of innerKeys) visit(value[key], depth + 1)
  }
  visit(data, 0)
  return [...paths]
}

/** Names of tools that only look, and change nothing. */
const LOOKS = /^(?:(?:find|glob|grep|list|ls|open|read|search|view)(?![a-z])|列出|打开|搜索|查|看|读|阅)/i

/** Most tools only name the files that they read, or the folder in which they search. */
const changesFiles = ({ itemType, requestKind, title }: JsonObject): boolean =>
  itemType === "file_change" ||
  (itemType === undefined && requestKind !== "file-read" && !(typeof title === "string" && LOOKS.test(title)))

interface NamedFiles {
  readonly changedFiles?: ReadonlyArray<string>
  readonly seenFiles?: ReadonlyArray<string>
}

/** The files that a step with a tool was about. */
export const namedFiles = (payload: JsonObject): NamedFiles => {
  const files = collectPaths(payload["data"], CHANGES_KEYS)
  if (files.length === 0) return {}
  return changesFiles(payload) ? { changedFiles: files } : { seenFiles: files }
}
