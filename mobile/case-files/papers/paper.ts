import type { ExportFormat } from "../../markdown/export/exportFormats"
import { caseFileKindForName } from "../kinds/caseFileTypes"

// What this phone has of the papers of a case. There is one record for each: whoever shows, shares, finds, counts or clears
// papers reads it.

/** The words that are shown here, the file itself, or a document that its computer has made of it. */
export type PaperForm = "text" | "file" | ExportFormat

export interface KeptForm {
  /** From when it is, in ISO 8601. */
  readonly savedAt: string
  readonly bytes: number
}

export interface Paper {
  /** As its computer lists it. */
  readonly path: string
  readonly forms: Readonly<Partial<Record<PaperForm, KeptForm>>>
}

/** As what a paper is read here. The Word file of a pleading is there to be given away. */
const readAs = (path: string): PaperForm =>
  ["markdown", "text"].includes(caseFileKindForName(path)) ? "text" : "file"

/** Whether it can be read without its computer. Only then is it said to be on the phone. */
export const isSaved = ({ forms, path }: Paper): boolean => forms[readAs(path)] !== undefined
