import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect, useState } from "react"
import { runtime } from "../../persistence/runtime"
import { useSettled } from "../../theme/time/useSettled"
import { isSaved } from "../papers/paper"
import { papersOnPhone } from "../papers/papersOnPhone"
import { type ListedFolder, listCaseFolder } from "./caseFolderAtom"
import {
  CASE_TREE_SEARCH_DEBOUNCE_MS,
  type CaseTreeSearchResult,
  type FolderCache,
  normalizeSearchQuery,
  searchCaseTree
} from "./caseTreeSearch"

interface Place {
  readonly environmentId: EnvironmentId
  /** The folder of the case. */
  readonly cwd: string
  /** The folder on the screen, so that the search also finds what came there a moment ago. Null while there is none. */
  readonly shown: (ListedFolder & { readonly path: string }) | null
}

interface Outcome {
  readonly query: string
  readonly result: CaseTreeSearchResult
}

/** What the search has found. Null where nothing is searched; "pending" until there is a first result for these words. */
export const useCaseTreeSearch = ({ cwd, environmentId, shown }: Place, text: string) => {
  const wanted = normalizeSearchQuery(text)
  const query = useSettled(wanted, CASE_TREE_SEARCH_DEBOUNCE_MS)
  /** Folders that were listed for the search. Kept until the search field is empty; the next search asks the computer anew. */
  const [cache, setCache] = useState((): FolderCache => new Map())
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  const isSearching = query !== ""
  useEffect(() => (isSearching ? () => setCache(new Map()) : undefined), [isSearching])
  const { entries, path, savedAt } = shown ?? {}
  useEffect(() => {
    if (query === "") return
    if (path !== undefined && entries !== undefined)
      cache.set(path, Promise.resolve({ entries, savedAt: savedAt ?? null }))
    const leaving = new AbortController()
    const papers = async () => {
      const kept = await runtime.runPromise(papersOnPhone(environmentId))
      return kept.filter(isSaved).map((paper) => paper.path)
    }
    const browse = (partialPath: string) => listCaseFolder(environmentId, { partialPath, cwd })
    void searchCaseTree({ rootPath: cwd, query, cache, browse, papers, signal: leaving.signal }).then(
      (result) => {
        if (!leaving.signal.aborted) setOutcome({ query, result })
      }
    )
    return () => leaving.abort()
  }, [cache, cwd, entries, environmentId, path, query, savedAt])
  const found = outcome?.query === wanted ? outcome.result : ("pending" as const)
  return { result: wanted === "" ? null : found, searchAgain: () => setCache(new Map()) }
}
