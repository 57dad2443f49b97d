import { useAtomRefresh, useAtomValue } from "@effect/atom-react/Hooks"
import { useIsFocused } from "@react-navigation/native"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { useEffect } from "react"
import { clientCacheSummaryAtom, papersSummaryAtom } from "./storageAtoms"

/** What fills the phone, counted anew whenever the screen is seen. A figure that is not known yet is null. */
export const useStorageSummaries = () => {
  const isFocused = useIsFocused()
  const caches = useAtomValue(clientCacheSummaryAtom)
  const countCaches = useAtomRefresh(clientCacheSummaryAtom)
  const counted = useAtomValue(papersSummaryAtom)
  const countPapers = useAtomRefresh(papersSummaryAtom)
  useEffect(() => {
    if (!isFocused) return
    countCaches()
    countPapers()
  }, [isFocused, countCaches, countPapers])

  const papers = Option.getOrNull(AsyncResult.value(counted))
  const clientCache = Option.getOrNull(AsyncResult.value(caches))
  return {
    papers,
    clientCache,
    isCacheUnreadable: AsyncResult.isFailure(caches),
    // What is not counted yet, or cannot be, is left out.
    totalBytes:
      papers === null && clientCache === null
        ? null
        : (papers?.totalBytes ?? 0) + (clientCache?.payloadBytes ?? 0)
  }
}
