import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationSearchThreadsResult } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { inBothWidths } from "@quarnix/shared/textFinder"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import type { TabEnvironment } from "../../connection/computers/tabEnvironments"
import { orchestrationEnvironment } from "../../connection/orchestrationEnvironment"
import { useCell } from "../../connection/useCell"
import { useSettled } from "../../theme/time/useSettled"
import { makeThreadSearchKey, threadSearchMatchKey } from "../sections/threadSearchKeys"

/** Where a computer has found the text in a conversation. */
export type ThreadSearchMatch = OrchestrationSearchThreadsResult["matches"][number]

export interface ThreadSearch {
  /** Where the text was found, by `threadSearchMatchKey`. */
  readonly matches: ReadonlyMap<string, ThreadSearchMatch>
  /** Whether a computer has yet to answer. */
  readonly isSearching: boolean
  /** Whether a computer could not search. */
  readonly hasFailed: boolean
  /** True if a computer has named as many conversations as it may, so that there can be more. */
  readonly isCutShort: boolean
  /** True if what was typed is too short or too long for the computers to look for it. */
  readonly isOnlyByTitle: boolean
}

const QUIET_MS = 200
const SHORTEST = 2
const LONGEST = 200
/** The most that a computer may name. Without a limit each has its own, and nobody knows whether it left some out. */
const MOST_MATCHES = 50

const NOTHING: ThreadSearch = {
  matches: new Map(),
  isSearching: false,
  hasFailed: false,
  isCutShort: false,
  isOnlyByTitle: false
}
const SEARCHING: ThreadSearch = { ...NOTHING, isSearching: true }
const ONLY_BY_TITLE: ThreadSearch = { ...NOTHING, isOnlyByTitle: true }

/** A computer whose search fails is left out: the others may have found something. */
const searchAtom = Atom.family((key: string) => {
  const [environmentIds, query] = JSON.parse(key) as [ReadonlyArray<EnvironmentId>, string]
  return Atom.make((get): ThreadSearch => {
    const results = environmentIds.flatMap((environmentId) =>
      inBothWidths(query).map((written) => {
        const input = { query: written, limit: MOST_MATCHES }
        const result = get(orchestrationEnvironment.threadSearch({ environmentId, input }))
        const { matches } = AsyncResult.getOrElse(result, () => ({ matches: [] }))
        return { environmentId, matches, result }
      })
    )
    const found = results.flatMap(({ environmentId, matches }) =>
      matches.map((match) => [threadSearchMatchKey(environmentId, match.threadId), match] as const)
    )
    return {
      ...NOTHING,
      matches: new Map(found),
      isSearching: results.some(({ result }) => AsyncResult.isInitial(result)),
      hasFailed: results.some(({ result }) => AsyncResult.isFailure(result)),
      isCutShort: results.some(({ matches }) => matches.length >= MOST_MATCHES)
    }
  }).pipe(Atom.withLabel(`mobile:thread-search:${key}`))
})

/**
 * The computers that are asked. One that is being connected anew, as after a look at another app, still counts: otherwise its
 * results would disappear meanwhile.
 */
export const searchedComputers = (
  computers: ReadonlyArray<Pick<TabEnvironment, "connectionState" | "environmentId" | "isComing">>
): ReadonlyArray<EnvironmentId> =>
  computers
    .filter(({ connectionState, isComing }) => connectionState === "connected" || isComing)
    .map(({ environmentId }) => environmentId)

/** Asks the computers for conversations with the text in them, after a pause in the typing. */
export const useThreadSearch = (
  environmentIds: ReadonlyArray<EnvironmentId>,
  searchQuery: string
): ThreadSearch => {
  const query = searchQuery.trim()
  const settled = useSettled(query, QUIET_MS)
  const canBeSearched = query.length >= SHORTEST && query.length <= LONGEST
  const isOn = environmentIds.length > 0 && canBeSearched
  const isSettled = settled === query
  const search = useCell(isOn && isSettled ? searchAtom(makeThreadSearchKey(environmentIds, query)) : null)
  if (query !== "" && !canBeSearched) return ONLY_BY_TITLE
  return search ?? (isOn ? SEARCHING : NOTHING)
}
