import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"

/** What a steward answers who has nothing to say. */
export const QUIET_SNAPSHOT: VeskoraAssistantSnapshot = {
  generatedAt: "2026-12-14T09:00:00+08:00",
  today: "2026-12-14",
  runtimeStage: "ready",
  patrol: {},
  waiting: [],
  waitingCount: 0,
  doing: [],
  doneToday: [],
  routines: [],
  truncated: false
}
