import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { textFinder } from "@quarnix/shared/textFinder"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { searchedComputers, useThreadSearch } from "../list/useThreadSearch"
import { whyNoneFound, whyNotAllFound } from "../list/whyNoneFound"
import { threadSearchMatchKey } from "../sections/threadSearchKeys"

/** Finds conversations by their titles, and by what was said in them: for that, the connected computers are asked. */
export const useDrawerSearch = (query: string) => {
  const { environments } = useTabEnvironments()
  const searched = searchedComputers(environments)
  const search = useThreadSearch(searched, query)
  const isSearched = query.trim() !== ""
  const isComplete = searched.length === environments.length
  const finds = textFinder(query)
  return {
    finds,
    isSearched,
    isFound: ({ environmentId, id, title }: ScopedThreadShell) =>
      finds(title) || search.matches.has(threadSearchMatchKey(environmentId, id)),
    whyNone: whyNoneFound(search, isComplete),
    /** Why there may be more than was found. Null where nothing is searched, too. */
    whyNotAll: isSearched ? whyNotAllFound(search, isComplete) : null
  }
}

export type DrawerSearch = ReturnType<typeof useDrawerSearch>
