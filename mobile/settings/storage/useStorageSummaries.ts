import { useAtomRefresh, useAtomValue } from "@effect/atom-react/Hooks"
import { useIsFocused } from "@react-navigation/native"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { useEffect } from "react"
import { caseFileCacheSummaryAtom, clientCacheSummaryAtom } from "./storageAtoms"

/** What fills the phone, counted anew whenever the screen is seen. A figure that is not known yet is null. */
export const useStorageSummaries = () => {
  const isFocused = useIsFocused()
  const caches = useAtomValue(clientCacheSummaryAtom)
  const countCaches = useAtomRefresh(clientCacheSummaryAtom)
  const documents = useAtomValue(caseFileCacheSummaryAtom)
  const countDocuments = useAtomRefresh(caseFileCacheSummaryAtom)
  useEffect(() => {
    if (!isFocused) return
    countCaches()
    countDocuments()
  }, [isFocused, countCaches, countDocuments])

  const caseFiles = Option.getOrNull(AsyncResult.value(documents))
  const clientCache = Option.getOrNull(AsyncResult.value(caches))
  return {
    caseFiles,
    clientCache,
    isCacheUnreadable: AsyncResult.isFailure(caches),
    // Half of the sum would read as all of it. What cannot be counted is left out.
    totalBytes:
      AsyncResult.isInitial(caches) ||
      AsyncResult.isInitial(documents) ||
      (caseFiles === null && clientCache === null)
        ? null
        : (caseFiles?.totalBytes ?? 0) + (clientCache?.payloadBytes ?? 0)
  }
}
