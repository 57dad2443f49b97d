/** What computers append to a name that was taken: "证据.pdf（资源）-2". */
const DEDUPE_SUFFIX = /^([^]+\.[a-z\d]+)（(?:[!-~／]{1,8}|资源)）(?:-(?:[2-9]|[1-9]\d+))?$/i

export const stripCaseFileDedupeSuffix = (name: string): string => DEDUPE_SUFFIX.exec(name)?.[1] ?? name

/** The name for a file that leaves the phone, with its extension at the end, so that others can open it: "证据（资源）-2.pdf". */
export const caseFileNameToGive = (name: string): string => {
  const own = stripCaseFileDedupeSuffix(name)
  const dot = own.lastIndexOf(".")
  return own === name ? name : own.slice(0, dot) + name.slice(own.length) + own.slice(dot)
}

/** The extension in small letters. Empty for a name without one, such as ".env". */
export const caseFileExtension = (name: string): string => {
  const own = stripCaseFileDedupeSuffix(name)
  const dot = own.lastIndexOf(".")
  return dot <= 0 ? "" : own.slice(dot + 1).toLowerCase()
}
