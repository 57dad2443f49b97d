import { copyFileSync, mkdirSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { datedFrom, type PracticeCase } from "../practice/practiceCase.ts"
import { scannedPage } from "../practice/scannedPage.ts"
import type { CaseFolders } from "./caseFolders.ts"

const FILM = path.join(import.meta.dirname, "../practice/corridor.webm")

export const seedCaseFiles = (
  { root }: Pick<CaseFolders, "root">,
  cases: ReadonlyArray<PracticeCase>,
  now: number
): void => {
  const dated = datedFrom(now)
  for (const { files, films = [], key, scans = [] } of cases) {
    const folder = path.join(root, key)
    for (const [file, text] of Object.entries(files)) {
      mkdirSync(path.dirname(path.join(folder, file)), { recursive: true })
      writeFileSync(path.join(folder, file), `${dated(text)}\n`)
    }
    for (const [index, scan] of scans.entries()) {
      writeFileSync(path.join(folder, scan), scannedPage(index + key.length))
    }
    for (const film of films) copyFileSync(FILM, path.join(folder, film))
  }
}
