import { sha256 } from "@noble/hashes/sha2.js"
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js"
import { isWindowsAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ExportFormat } from "../../markdown/export/exportFormats"

/** A file of a case on a computer, as it is or converted. */
export interface CaseFileRef {
  readonly environmentId: EnvironmentId
  /** The folder of the case, or "veskora://case/" and its id. */
  readonly cwd?: string | undefined
  readonly relativePath: string
  readonly exportFormat?: ExportFormat | undefined
}

export const isAbsolute = (path: string) => path.startsWith("/") || isWindowsAbsolutePath(path)

/** "图片/证据.pdf" is another paper in each case; a path from the root of the computer is not. */
export const paperPlace = ({ cwd, relativePath }: Pick<CaseFileRef, "cwd" | "relativePath">): string =>
  cwd === undefined || isAbsolute(relativePath) ? relativePath : JSON.stringify([cwd, relativePath])

export const caseFileCacheKey = (file: CaseFileRef): string =>
  JSON.stringify([file.environmentId, paperPlace(file), ...(file.exportFormat ? [file.exportFormat] : [])])

const shortHash = (text: string) => bytesToHex(sha256(utf8ToBytes(text))).slice(0, 16)

/** The version is part of the name, so a changed file never opens with its old content. */
export const caseFileCacheName = (
  file: Omit<CaseFileRef, "environmentId">,
  version: string,
  name: string
): string => {
  const ending = /\.[a-z\d]{1,16}$/i.exec(name)?.[0].toLowerCase() ?? ".bin"
  return `${shortHash(paperPlace(file))}-${shortHash(version)}${ending}`
}

/** The part of such a name that is the same for all versions of a paper. */
export const placeInName = (name: string): string => name.split("-")[0]!

/**
 * Whether a name has the form that `caseFileCacheName` gives. To compute the right names of a thousand files would take a
 * phone a second.
 */
export const isCaseFileCacheName = (name: string): boolean =>
  /^[\da-f]{16}-[\da-f]{16}\.[a-z\d]{1,16}$/.test(name)
