import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { useEffect, useState } from "react"
import { useSettled } from "../../theme/time/useSettled"
import { listCaseFolder } from "./caseFolderAtom"
import {
  CASE_TREE_SEARCH_DEBOUNCE_MS,
  type CaseTreeSearchResult,
  normalizeSearchQuery,
  searchCaseTree
} from "./caseTreeSearch"

interface Place {
  readonly environmentId: EnvironmentId
  /** The folder of the case. */
  readonly cwd: string
}

interface Outcome {
  readonly query: string
  readonly result: CaseTreeSearchResult
}

/** Null where nothing is searched; "pending" until there is a first result for these words. */
export const useCaseTreeSearch = ({ cwd, environmentId }: Place, text: string) => {
  const wanted = normalizeSearchQuery(text)
  const query = useSettled(wanted, CASE_TREE_SEARCH_DEBOUNCE_MS)
  /** Folders are asked for again when the reader wants to see what is new. */
  const [cache, setCache] = useState(() => new Map<string, ReadonlyArray<FilesystemBrowseEntry>>())
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  useEffect(() => {
    if (query === "") return
    const leaving = new AbortController()
    const browse = async (partialPath: string) =>
      (await listCaseFolder(environmentId, { partialPath, cwd }))?.entries ?? null
    void searchCaseTree({ rootPath: cwd, query, cache, browse, signal: leaving.signal }).then((result) => {
      if (!leaving.signal.aborted) setOutcome({ query, result })
    })
    return () => leaving.abort()
  }, [cache, cwd, environmentId, query])
  const found = outcome?.query === wanted ? outcome.result : ("pending" as const)
  return { result: wanted === "" ? null : found, searchAgain: () => setCache(new Map()) }
}
