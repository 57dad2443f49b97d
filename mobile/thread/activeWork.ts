import type {
  OrchestrationLatestTurn,
  OrchestrationSession
} from "@quarnix/contracts/orchestration/threadContents"

type Session = Pick<OrchestrationSession, "activeTurnId" | "status">

export const isSessionRunning = (session: Pick<OrchestrationSession, "status"> | null): boolean =>
  session?.status === "running" || session?.status === "starting"

/** When the thread's present work began, or null while it rests. */
export const deriveActiveWorkStartedAt = (
  latestTurn: OrchestrationLatestTurn | null,
  session: Session | null
): string | null => {
  const activeTurnId = session?.activeTurnId ?? null
  // The session is at a turn of which nothing is known yet.
  if (activeTurnId !== null && activeTurnId !== latestTurn?.turnId) return null
  if (latestTurn === null) return null
  if (latestTurn.completedAt !== null && session?.status !== "running") return null
  return latestTurn.startedAt ?? latestTurn.requestedAt
}
