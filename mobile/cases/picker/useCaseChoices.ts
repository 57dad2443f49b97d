import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsFocused } from "@react-navigation/native"
import { useState } from "react"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { useNow } from "../../theme/time/useNow"
import { useCaseListMeta } from "../data/useCaseListMeta"
import { type CaseChoice, caseChoices } from "./caseChoices"

/** The cases of all computers or of this one, the one with the latest activity first. */
export const useCaseChoices = (environmentId?: string): ReadonlyArray<CaseChoice> => {
  const isFocused = useIsFocused()
  const entries = useAtomValue(caseEntriesAtom).filter(
    (entry) => environmentId === undefined || entry.environmentId === environmentId
  )
  return caseChoices(entries, useCaseListMeta(isFocused), useNow(isFocused))
}

/**
 * The cases of these computers. If one of them falls asleep while the user is choosing, its cases stay in the list: otherwise
 * those of another client would move up under her finger.
 */
export const useCaseChoicesOf = (computers: ReadonlyArray<string>): ReadonlyArray<CaseChoice> => {
  const choices = useCaseChoices()
  const [offered, setOffered] = useState<ReadonlySet<string>>(new Set(computers))
  if (computers.some((id) => !offered.has(id))) setOffered(new Set([...offered, ...computers]))
  return choices.filter(({ environmentId }) => offered.has(environmentId))
}
