import type { OrchestrationThreadSearchMatch } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"

const DEFAULT_LIMIT = 20
/** Characters shown before the first match. */
const BEFORE = 40
const SNIPPET = 240

/** The newest message that matches in each thread, the most recent first. */
export const searchThreads = (
  threads: Iterable<OrchestrationThread>,
  query: string,
  limit = DEFAULT_LIMIT
): ReadonlyArray<OrchestrationThreadSearchMatch> => {
  const wanted = query.toLowerCase()
  const matches: Array<OrchestrationThreadSearchMatch> = []
  for (const { id: threadId, projectId, archivedAt, messages } of threads) {
    const found = messages.findLast(
      ({ role, text }) => role !== "system" && text.toLowerCase().includes(wanted)
    )
    if (found === undefined || found.role === "system" || archivedAt !== null) continue
    const start = Math.max(found.text.toLowerCase().indexOf(wanted) - BEFORE, 0)
    matches.push({
      threadId,
      projectId,
      source: found.role,
      snippet: found.text.slice(start, start + SNIPPET),
      messageCreatedAt: found.createdAt
    })
  }
  return matches
    .toSorted((a, b) => (b.messageCreatedAt ?? "").localeCompare(a.messageCreatedAt ?? ""))
    .slice(0, limit)
}
