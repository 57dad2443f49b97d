import { copyFileSync, mkdirSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { chatExport, diaryName, diaryPage } from "../practice/longRecords.ts"
import { datedFrom, type PracticeCase } from "../practice/practiceCase.ts"
import { scannedPage } from "../practice/scannedPage.ts"
import type { CaseFolders } from "./caseFolders.ts"

const READY = path.join(import.meta.dirname, "../practice")

const writeDiary = (folder: string, days: number): void => {
  mkdirSync(folder)
  for (let day = 1; day <= days; day++) writeFileSync(path.join(folder, diaryName(day)), diaryPage(day))
}

export const seedCaseFiles = (
  { root }: Pick<CaseFolders, "root">,
  cases: ReadonlyArray<PracticeCase>,
  now: number
): void => {
  const dated = datedFrom(now)
  for (const { chat, copies = {}, files, key, scans = [], siteDiary } of cases) {
    const place = (file: string) => {
      const whole = path.join(root, key, file)
      mkdirSync(path.dirname(whole), { recursive: true })
      return whole
    }
    for (const [file, text] of Object.entries(files)) writeFileSync(place(file), `${dated(text)}\n`)
    for (const [index, scan] of scans.entries()) writeFileSync(place(scan), scannedPage(index + key.length))
    for (const [file, ready] of Object.entries(copies)) copyFileSync(path.join(READY, ready), place(file))
    if (chat !== undefined) writeFileSync(place(chat), chatExport())
    if (siteDiary !== undefined) writeDiary(place(siteDiary.folder), siteDiary.days)
  }
}
