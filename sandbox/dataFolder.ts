import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import type { SandboxOptions } from "./options.ts"
import { refuseFolderInUse } from "./store.ts"

/** Lies in every folder that a sandbox made, so that no other folder is ever emptied. */
const MARK = ".veskora-sandbox"

/** Makes the folder ready, empty if asked; throws one readable sentence rather than delete what is not ours. */
export const prepareDataFolder = ({
  data,
  fresh,
  practice
}: Pick<SandboxOptions, "data" | "fresh" | "practice">) => {
  const mark = path.join(data, MARK)
  if (!fresh && existsSync(mark) && practice.cases + practice.conversations > 0) {
    throw new Error(`${data} has its cases already: --cases and --conversations want --fresh with them.`)
  }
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
