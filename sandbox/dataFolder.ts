import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { refuseFolderInUse } from "./store.ts"

/** Lies in every folder that a sandbox made, so that no other folder is ever emptied. */
const MARK = ".veskora-sandbox"

/** Makes the folder ready, empty if asked; throws one readable sentence rather than delete what is not ours. */
export const prepareDataFolder = ({ data, fresh }: { readonly data: string; readonly fresh: boolean }) => {
  const mark = path.join(data, MARK)
  if (fresh && existsSync(data)) {
    if (!existsSync(mark) && readdirSync(data).length > 0) {
      throw new Error(`--fresh would delete ${data}, which holds files that no sandbox wrote.`)
    }
    refuseFolderInUse(data)
    rmSync(data, { recursive: true })
  }
  mkdirSync(data, { recursive: true })
  writeFileSync(mark, "")
}
