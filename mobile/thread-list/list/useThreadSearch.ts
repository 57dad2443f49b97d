import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationSearchThreadsResult } from "@quarnix/contracts/orchestration/orchestrationMethods"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { orchestrationEnvironment } from "../../connection/orchestrationEnvironment"
import { useCell } from "../../connection/useCell"
import { useSettled } from "../../theme/time/useSettled"
import { makeThreadSearchKey, threadSearchMatchKey } from "../sections/threadSearchKeys"

/** Where a computer has found the text in a conversation. */
export type ThreadSearchMatch = OrchestrationSearchThreadsResult["matches"][number]

/** By `threadSearchMatchKey`. */
type ThreadSearchMatches = ReadonlyMap<string, ThreadSearchMatch>

const QUIET_MS = 200
const SHORTEST = 2
const LONGEST = 200

const NOTHING: ThreadSearchMatches = new Map()

/** A computer whose search fails is left out: the others may have found something. */
const matchesAtom = Atom.family((key: string) => {
  const [environmentIds, query] = JSON.parse(key) as [ReadonlyArray<EnvironmentId>, string]
  return Atom.make((get): ThreadSearchMatches => {
    const found = environmentIds.flatMap((environmentId) => {
      const result = get(orchestrationEnvironment.threadSearch({ environmentId, input: { query } }))
      const { matches } = AsyncResult.getOrElse(result, () => ({ matches: [] }))
      return matches.map((match) => [threadSearchMatchKey(environmentId, match.threadId), match] as const)
    })
    return new Map(found)
  }).pipe(Atom.withLabel(`mobile:thread-search:${key}`))
})

/** Asks the computers for conversations with the text in them, after a pause in the typing. */
export const useThreadSearch = (
  environmentIds: ReadonlyArray<EnvironmentId>,
  searchQuery: string
): ThreadSearchMatches => {
  const query = searchQuery.trim()
  const settled = useSettled(query, QUIET_MS)
  const isOn = environmentIds.length > 0 && query.length >= SHORTEST && query.length <= LONGEST
  const matches = useCell(
    isOn && settled === query ? matchesAtom(makeThreadSearchKey(environmentIds, query)) : null
  )
  return matches ?? NOTHING
}
