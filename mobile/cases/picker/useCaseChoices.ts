import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsFocused } from "@react-navigation/native"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { useNow } from "../../theme/time/useNow"
import { useCaseListMeta } from "../data/useCaseListMeta"
import { type CaseChoice, caseChoices } from "./caseChoices"

/** The cases of all computers, the one with the latest activity first. */
export const useCaseChoices = (): ReadonlyArray<CaseChoice> => {
  const isFocused = useIsFocused()
  return caseChoices(useAtomValue(caseEntriesAtom), useCaseListMeta(isFocused), useNow(isFocused))
}
