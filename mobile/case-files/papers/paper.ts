import type { ExportFormat } from "../../markdown/export/exportFormats"
import type { LocalCaseFile } from "../cache/caseFileCache"
import { caseFileKindForName } from "../kinds/caseFileTypes"

// What this phone has of the papers of a case. There is one record for each: whoever shows, shares, finds, counts or clears
// papers reads it.

/** The words that are shown here, the file itself, or a document that its computer has made of it. */
export type PaperForm = "text" | "file" | ExportFormat

export interface KeptForm {
  /** From when it is, in ISO 8601. */
  readonly savedAt: string
  readonly bytes: number
  /** Which text it is, or was made of. Earlier versions of the app did not note that, and lists do without. */
  readonly textVersion?: string | undefined
  /** Its computer has a newer one, of which only a part has come. */
  readonly isOutdated?: boolean | undefined
  /** Of all but the text. */
  readonly file?: LocalCaseFile
}

export interface Paper {
  /** As its computer lists it. */
  readonly path: string
  /** That of its case, or how its computer was asked for that. */
  readonly folder: string | undefined
  /** The lawyer has saved it herself, and not only read or shared it. */
  readonly isChosen: boolean
  readonly forms: Readonly<Partial<Record<PaperForm, KeptForm>>>
}

/** As what a paper is read here. The Word file of a pleading is there to be given away. */
const readAs = (path: string): PaperForm => (isReadAsText(path) ? "text" : "file")

export const isReadAsText = (path: string): boolean =>
  ["markdown", "text"].includes(caseFileKindForName(path))

/** That in which it can be read without its computer. Only a paper that has one is said to be on the phone. */
export const readableForm = ({ forms, path }: Paper): KeptForm | undefined => forms[readAs(path)]

export const isSaved = (paper: Paper): boolean => readableForm(paper) !== undefined
