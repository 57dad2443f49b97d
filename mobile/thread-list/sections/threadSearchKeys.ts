import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { compareText } from "@quarnix/shared/compareText"

/** Names a search. The same computers in another order are the same search. */
export const makeThreadSearchKey = (environmentIds: ReadonlyArray<EnvironmentId>, query: string): string =>
  JSON.stringify([environmentIds.toSorted(compareText), query])

export const threadSearchMatchKey = (environmentId: EnvironmentId, threadId: ThreadId): string =>
  JSON.stringify([environmentId, threadId])
