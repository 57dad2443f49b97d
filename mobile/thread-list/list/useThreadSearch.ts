import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationSearchThreadsResult } from "@quarnix/contracts/orchestration/orchestrationMethods"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { orchestrationEnvironment } from "../../connection/orchestrationEnvironment"
import { useCell } from "../../connection/useCell"
import { useSettled } from "../../theme/useSettled"
import { makeThreadSearchKey, threadSearchMatchKey } from "../sections/threadSearchKeys"

/** Where a computer has found the text in a conversation. */
export type ThreadSearchMatch = OrchestrationSearchThreadsResult["matches"][number]

interface ThreadSearchResults {
  /** By `threadSearchMatchKey`. */
  readonly matches: ReadonlyMap<string, ThreadSearchMatch>
  readonly isPending: boolean
}

const QUIET_MS = 200
const SHORTEST = 2
const LONGEST = 200

const NOTHING: ThreadSearchResults = { matches: new Map(), isPending: false }
const WAITING: ThreadSearchResults = { ...NOTHING, isPending: true }

/** One that fails says nothing of it: the others may have found something. */
const resultsAtom = Atom.family((key: string) => {
  const [environmentIds, query] = JSON.parse(key) as [ReadonlyArray<EnvironmentId>, string]
  return Atom.make((get): ThreadSearchResults => {
    const results = environmentIds.map((environmentId) => ({
      environmentId,
      result: get(orchestrationEnvironment.threadSearch({ environmentId, input: { query } }))
    }))
    return {
      isPending: results.some(({ result }) => result.waiting),
      matches: new Map(
        results.flatMap(({ environmentId, result }) =>
          AsyncResult.getOrElse(result, () => ({ matches: [] })).matches.map(
            (match) => [threadSearchMatchKey(environmentId, match.threadId), match] as const
          )
        )
      )
    }
  }).pipe(Atom.withLabel(`mobile:thread-search:${key}`))
})

/** Asks the computers for conversations with the text in them, once nobody types any more. */
export const useThreadSearch = (
  environmentIds: ReadonlyArray<EnvironmentId>,
  searchQuery: string
): ThreadSearchResults => {
  const query = searchQuery.trim()
  const settled = useSettled(query, QUIET_MS)
  const isOn = environmentIds.length > 0 && query.length >= SHORTEST && query.length <= LONGEST
  const results = useCell(
    isOn && settled === query ? resultsAtom(makeThreadSearchKey(environmentIds, query)) : null
  )
  return results ?? (isOn ? WAITING : NOTHING)
}
