import { isFilled, isJsonObject } from "@quarnix/shared/jsonFields"

const PATH_KEYS = ["path", "filePath", "relativePath", "filename", "newPath", "oldPath"]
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
const ENOUGH = 12

/** The paths that the data of a tool names, also within what stands under the given keys. */
export const collectPaths = (data: unknown, innerKeys: ReadonlyArray<string>): ReadonlyArray<string> => {
  const paths = new Set<string>()
  const visit = (value: unknown, depth: number) => {
    if (depth > DEEPEST || paths.size >= ENOUGH) return
    if (Array.isArray(value)) return value.forEach((inner) => visit(inner, depth + 1))
    if (!isJsonObject(value)) return
    for (const key of PATH_KEYS) if (isFilled(value[key])) paths.add(value[key].trim())
    for (const key of innerKeys) visit(value[key], depth + 1)
  }
  visit(data, 0)
  return [...paths]
}

export const collectChangedFiles = (data: unknown): ReadonlyArray<string> => collectPaths(data, CHANGES_KEYS)
