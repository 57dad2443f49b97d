import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"

/** Names a search. The same computers in another order are the same search. */
export const makeThreadSearchKey = (environmentIds: ReadonlyArray<EnvironmentId>, query: string): string =>
  JSON.stringify([environmentIds.toSorted((a, b) => a.localeCompare(b)), query])

export const threadSearchMatchKey = (environmentId: EnvironmentId, threadId: ThreadId): string =>
  JSON.stringify([environmentId, threadId])
