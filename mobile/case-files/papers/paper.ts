import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { caseFileKindForName } from "../../docket/files/caseFileTypes"
import type { ExportFormat } from "../../markdown/export/exportFormats"
import type { UnlistedCase } from "../../persistence/database/unlistedCases"
import type { LocalCaseFile } from "../cache/caseFileCache"

// What this phone has of the papers of a case. There is one record for each paper. All code that shows, shares, finds,
// counts or clears papers reads these records.

/** "text" is what the phone shows, "file" the file itself, and the others are documents that the computer has made of it. */
export type PaperForm = "text" | "file" | ExportFormat

export interface KeptForm {
  /** When this form came from the computer, in ISO 8601. */
  readonly savedAt: string
  readonly bytes: number
  /** Version of the text that this form is, or was made from. Missing in lists, and in files from older versions of the app. */
  readonly textVersion?: string | undefined
  /** True if the computer has a newer version, of which only a part has arrived. */
  readonly isOutdated?: boolean | undefined
  /** Set for every form but "text". */
  readonly file?: LocalCaseFile
}

export interface Paper {
  /** The path under which the computer lists the paper. */
  readonly path: string
  /** The folder of its case, or "veskora://case/" and the id of the case. */
  readonly folder: string | undefined
  /** True if the lawyer has saved the paper herself, and not only read or shared it. */
  readonly isChosen: boolean
  readonly forms: Readonly<Partial<Record<PaperForm, KeptForm>>>
}

export interface KeptPaper extends Paper {
  readonly environmentId: EnvironmentId
  /** Set if the computer has deleted the paper's case. */
  readonly deletedCase: UnlistedCase | undefined
}

/** The form in which the phone shows a paper. A pleading is read as text; its Word file is only for others. */
const readAs = (path: string): PaperForm => (isReadAsText(path) ? "text" : "file")

export const isReadAsText = (path: string): boolean =>
  ["markdown", "text"].includes(caseFileKindForName(path))

/** The form in which a paper can be read without its computer. Only papers that have it count as being on the phone. */
export const readableForm = ({ forms, path }: Paper): KeptForm | undefined => forms[readAs(path)]

export const isSaved = (paper: Paper): boolean => readableForm(paper) !== undefined
