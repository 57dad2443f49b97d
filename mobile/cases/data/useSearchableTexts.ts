import { useCell } from "../../connection/useCell"
import { searchableTextsAtom } from "./caseListAtoms"

const NO_TEXTS: ReadonlyMap<string, string> = new Map()

/**
 * The texts in which a search looks for cases. Without a search none are made, because the parties come from the disk.
 */
export const useSearchableTexts = (query: string, today: string): ReadonlyMap<string, string> =>
  useCell(query.trim() === "" ? null : searchableTextsAtom(today)) ?? NO_TEXTS
