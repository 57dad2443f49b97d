import type { OrchestrationThreadShell } from "@quarnix/contracts/orchestration/orchestrationReadModel"

type Thread = Pick<OrchestrationThreadShell, "latestTurn" | "updatedAt">

const isSameTurn = ({ latestTurn: a }: Thread, { latestTurn: b }: Thread) =>
  a?.turnId === b?.turnId && a?.state === b?.state

/**
 * Until when the phone knew all that was said in a thread: until the last contact with its computer, unless the list has
 * heard of a turn since that the thread itself has not.
 */
export const knownUntil = (thread: Thread, listed: Thread, lastContactAt: string | null): string =>
  lastContactAt !== null &&
  isSameTurn(thread, listed) &&
  Date.parse(lastContactAt) > Date.parse(thread.updatedAt)
    ? lastContactAt
    : thread.updatedAt
