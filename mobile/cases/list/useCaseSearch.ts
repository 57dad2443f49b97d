import { useState } from "react"
import type { CaseFilterTab } from "../rules/caseFilters"

/** What is looked for among the cases. It stays when the list moves between one pane and two. */
export const useCaseSearch = () => {
  const [query, setQuery] = useState("")
  const [tab, setTab] = useState<CaseFilterTab>("all")
  return { query, setQuery, tab, setTab }
}

export type CaseSearch = ReturnType<typeof useCaseSearch>
