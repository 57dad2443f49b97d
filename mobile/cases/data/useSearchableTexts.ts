import { useCell } from "../../connection/useCell"
import { searchableTextsAtom } from "./caseListAtoms"

const NO_TEXTS: ReadonlyMap<string, string> = new Map()

/** What each case is found by. Who is in them is read from the phone's memory only while somebody searches. */
export const useSearchableTexts = (query: string, today: string): ReadonlyMap<string, string> =>
  useCell(query.trim() === "" ? null : searchableTextsAtom(today)) ?? NO_TEXTS
