/** A file on the computer, and the place in it that is meant. */
export interface FilePathPosition {
  readonly path: string
  /** Counted from 1, like `column`. */
  readonly line?: number
  readonly column?: number
}

const LINE_SUFFIX = /:(\d+)(?::(\d+))?$/
const LINE_HASH = /^#l(\d+)(?:c(\d+))?$/i

export const hasLineSuffix = (path: string): boolean => LINE_SUFFIX.test(path)
export const withoutLineSuffix = (path: string): string => path.replace(LINE_SUFFIX, "")

const counted = (digits: string | undefined) =>
  digits !== undefined && Number(digits) >= 1 ? Number(digits) : undefined

export const splitFilePathPosition = (path: string, hash = ""): FilePathPosition => {
  const [, lineDigits, columnDigits] = LINE_SUFFIX.exec(path) ?? LINE_HASH.exec(hash) ?? []
  const line = counted(lineDigits)
  const column = counted(columnDigits)
  return {
    path: withoutLineSuffix(path),
    ...(line !== undefined && { line }),
    ...(column !== undefined && { column })
  }
}

export const formatFilePathPosition = ({ column, line, path }: FilePathPosition): string =>
  line === undefined ? path : [path, line, ...(column === undefined ? [] : [column])].join(":")

export const fileBasename = (path: string): string => {
  const kept = path.replace(/[\\/]+$/, "")
  return kept === "" ? path : kept.slice(Math.max(kept.lastIndexOf("/"), kept.lastIndexOf("\\")) + 1)
}
