import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { textFinder } from "@quarnix/shared/textFinder"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useThreadSearch } from "../list/useThreadSearch"
import { whyNoneFound } from "../list/whyNoneFound"
import { threadSearchMatchKey } from "../sections/threadSearchKeys"

/** By its title, or by what was said in it, for which its computer is asked. */
export const useDrawerSearch = (query: string) => {
  const { environments } = useTabEnvironments()
  const reached = environments.filter(({ connectionState }) => connectionState === "connected")
  const search = useThreadSearch(
    reached.map(({ environmentId }) => environmentId),
    query
  )
  const finds = textFinder(query)
  return {
    finds,
    isSearched: query.trim() !== "",
    isFound: ({ environmentId, id, title }: ScopedThreadShell) =>
      finds(title) || search.matches.has(threadSearchMatchKey(environmentId, id)),
    whyNone: whyNoneFound(search, reached.length === environments.length)
  }
}

export type DrawerSearch = ReturnType<typeof useDrawerSearch>
