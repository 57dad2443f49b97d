import { existsSync } from "node:fs"
import * as path from "node:path"
import { insideFolder } from "./insideFolder.ts"

/** Where a new file of that name goes in the folder: never in the place of another, as "合同 2.pdf" beside "合同.pdf". */
export const freeFile = (folder: string, wanted: string): string => {
  const { ext, name } = path.parse(wanted.replaceAll("\\", "/"))
  for (let copy = 1; ; copy++) {
    const file = insideFolder(folder, `${name}${copy === 1 ? "" : ` ${copy}`}${ext}`)
    if (!existsSync(file)) return file
  }
}
